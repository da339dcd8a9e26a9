/*
 * Opens or closes, for one company, the view of individual salaries. Opening stores a snapshot of
 * the accountants who serve the company at that moment, with a deadline; closing replaces it with
 * empty lists. Either way the change and its entry in the trail go in the same batch, and
 * quemVeOsSalarios later judges access from what was stored.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { ehResponsavel, nomeDoContador, quemAtende } from '../../convidar/vinculo'
import { ehAdminDoAmbiente } from '../../direitos'
import { lerEmpresa } from '../../servidor/empresaDaCentral'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { type AcessoDoContador, CONFIG_DA_CENTRAL, CONFIG_GERAL, VINCULOS } from '../../tipos'
import { MINIMO_DO_MOTIVO } from '../../valores/lote'
import { DIAS_DA_LIBERACAO, MAXIMO_DO_MOTIVO } from '../liberacao'

export default funcaoDaCentral({
  entrada: z.object({
    empresaId: umId,
    liberar: z.boolean(),
    motivo: z.string().trim().max(MAXIMO_DO_MOTIVO).default(''),
  }),
  quem: ehAdminDoAmbiente,
  async executar({ empresaId, liberar, motivo }, contexto) {
    const { banco, ator } = contexto
    const raiz = `orgs/${ator.orgId}`
    const agora = Date.now()
    await lerEmpresa(contexto, empresaId)
    // Closing names nobody, so the links are not read and the lists below stay empty.
    const vinculos = liberar ? await banco.buscar<AcessoDoContador>(`${raiz}/${VINCULOS}`) : []
    const contadores = quemAtende(vinculos, empresaId, agora)
    // A reason is demanded only for opening. The schema has already trimmed it, so spaces do not
    // count towards the minimum.
    if (liberar && motivo.length < MINIMO_DO_MOTIVO)
      throw recusa(`Escreva o motivo da liberação (pelo menos ${MINIMO_DO_MOTIVO} letras) — ele fica no histórico.`)
    if (liberar && !contadores.length)
      throw recusa('Nenhum contador atende esta empresa agora: não há para quem liberar.')
    // Stores the ids and not a rule, so an accountant who arrives later is not included. The
    // responsible ones are kept apart because the release ends when none of them remains.
    const liberacao = {
      liberado: liberar,
      em: new Date(agora),
      paraUids: contadores.map(({ uid }) => uid),
      responsaveis: contadores.filter(ehResponsavel).map(({ uid }) => uid),
      validaAte: liberar ? new Date(agora + DIAS_DA_LIBERACAO * 86_400_000) : null,
    }
    const lote = banco.lote()
    // Keyed by company id, which is where the consultation looks the release up.
    lote.mesclar(`${raiz}/${CONFIG_DA_CENTRAL}/${CONFIG_GERAL}`, { salarioIndividual: { [empresaId]: liberacao } })
    anotarNaCentral(lote, ator, {
      acao: liberar ? 'liberar-salarios' : 'fechar-salarios',
      empresaId,
      publico: false,
      alvo: contadores.map(nomeDoContador).join(', '),
      porque: liberar ? motivo : null,
    })
    await banco.escrever(lote)
  },
})
