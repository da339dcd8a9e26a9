/*
 * Validates a request to close or reopen an eSocial period, checks that the period may take that
 * step, and records the resulting event as already approved. abrirPeriodo resolves company,
 * environment and blocks into a Periodo, which mandarAoGoverno then uses to write S-1299 (close)
 * or S-1298 (reopen). Each runs its own naMesa callback, so the situation is checked in both.
 * Refusals leave as RecusaDoEsocial, with a sentence meant for the user.
 */
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { type SituacaoDaFolhaNoEsocial, situacaoDoMesNoEsocial } from '@/cadastro/esocial/competencia'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { bloqueioDaConvivencia } from '../../empregador/convivencia'
import { entradaNaFila } from '../../eventos/servidor/dependencias'
import { type MesaDoEsocial, naMesa } from '../../eventos/servidor/mesa'
import { chaveDaCorrente, guardarRascunho, lerCorrente, retirarEvento } from '../../eventos/servidor/rascunhos'
import { nomeDoPeriodo } from '../periodo'
import { atualizarCompetencia } from './atualizarCompetencia'
import { lerPeriodo, type Periodo } from './lerPeriodo'

/**
 * Takes a month ("2025-03") or a bare year ("2025"); "2025-13" and "1999-01" are refused.
 */
export const pedidoDoPeriodo = z.object({
  empresaId: umId,
  competencia: z.string().regex(/^20\d\d(-(0[1-9]|1[0-2]))?$/),
})

/**
 * Situations from which mandarAoGoverno lets a closing start; a reopening demands 'fechada'
 * instead.
 */
export const EM_ABERTO: readonly SituacaoDaFolhaNoEsocial[] = ['aberta', 'reaberta']

/**
 * Each text ends a sentence begun with "O período …", hence the lower case. The Record type makes
 * the compiler demand a text for each new situation.
 */
const RECUSAS: Record<SituacaoDaFolhaNoEsocial, string> = {
  fechada: 'está FECHADO no eSocial — para mudar, reabra antes.',
  fechando: 'ainda está sendo fechado pelo governo — espere o retorno.',
  reabrindo: 'ainda está sendo reaberto pelo governo — espere o retorno.',
  aberta: 'não está fechado no eSocial.',
  reaberta: 'já está reaberto no eSocial.',
}

/**
 * Derives the situation from the stored closing and reopening events and throws when it is not in
 * `aceitas`. It returns those events so that mandarAoGoverno can cancel and count them without a
 * second read.
 */
export async function exigirSituacao(
  mesa: MesaDoEsocial,
  { empresa, ambiente, perApur }: Pick<Periodo, 'ambiente' | 'perApur'> & { empresa: Pick<Empresa, 'id'> },
  aceitas: readonly SituacaoDaFolhaNoEsocial[],
) {
  // O fechamento e a reabertura são do CNPJ inteiro, tenham saído de que estabelecimento for.
  const ids = await mesa.doEmpregador(empresa.id)
  // One key per establishment id, all read together, so a closing made by a sister establishment
  // is found too.
  const corrente = (codigo: string) =>
    lerCorrente(mesa, ...ids.map(id => chaveDaCorrente(codigo, ambiente, id, perApur)))
  const eventos = [...(await corrente('S-1299')), ...(await corrente('S-1298'))]
  const situacao = situacaoDoMesNoEsocial(eventos)
  if (!aceitas.includes(situacao)) throw new RecusaDoEsocial(`O período ${nomeDoPeriodo(perApur)} ${RECUSAS[situacao]}`)
  return eventos
}

export const abrirPeriodo = (
  contexto: Contexto,
  { empresaId, competencia }: z.infer<typeof pedidoDoPeriodo>,
  codigo: string,
  aceitas: readonly SituacaoDaFolhaNoEsocial[],
) =>
  naMesa(contexto, async (mesa): Promise<Periodo> => {
    const empresa = await mesa.empresa(empresaId)
    const ambiente = await mesa.ambienteLigado(empresaId)
    // The block is tested before the situation, so its message wins when both would refuse.
    // `codigo` matters only here; `aceitas` is what governs the situation check.
    const bloqueio = bloqueioDaConvivencia({ ambiente, esocialDaEmpresa: empresa.esocial, codigo, competencia })
    if (bloqueio) throw new RecusaDoEsocial(bloqueio)
    const periodo = { banco: contexto.banco, orgId: mesa.orgId, empresa, ambiente, perApur: competencia }
    await exigirSituacao(mesa, periodo, aceitas)
    return periodo
  })

export async function lerPeriodoFechado(periodo: Periodo) {
  const dados = await lerPeriodo(periodo)
  // Only the first reopened period is named, even when several are; the user meets the next one on
  // the following attempt.
  const [reaberto] = dados.reabertos
  if (reaberto) throw new RecusaDoEsocial(`A folha de ${nomeDoPeriodo(reaberto)} está reaberta: feche-a de novo antes.`)
  return dados
}

/**
 * A period has no separate fact or date, so perApur fills both `fato` and `competencia`. The
 * generic type keeps extra fields of the entry, such as `tentativa`.
 */
export const rascunhoDoPeriodo = <Entrada extends { perApur: string }>(entrada: Entrada) => ({
  fato: entrada.perApur,
  competencia: entrada.perApur,
  rotulo: nomeDoPeriodo(entrada.perApur),
  entrada,
  referencia: { tipo: 'mes' },
})

/** Quem fecha ou reabre acabou de confirmar: o evento já nasce aprovado. */
export async function mandarAoGoverno(
  contexto: Contexto,
  periodo: Periodo,
  codigo: 'S-1298' | 'S-1299',
  entrada: { perApur: string },
) {
  const fechando = codigo === 'S-1299'
  const eventoId = await naMesa(contexto, async mesa => {
    // Checked again because abrirPeriodo looked in an earlier naMesa call, and the period may have
    // moved since then.
    const anteriores = await exigirSituacao(mesa, periodo, fechando ? EM_ABERTO : ['fechada'])
    // Open events of the other code, or of another establishment, are cancelled so that they don't
    // compete with this one. An open event with the same code and company is left out of the
    // cancelling.
    for (const outro of anteriores.filter(estaEmAberto))
      if (outro.codigo !== codigo || outro.empresaId !== periodo.empresa.id)
        await retirarEvento(mesa, outro, 'cancelado', 'O período seguiu por outro caminho.')
    // A tentativa faz deste um evento novo, mesmo que o anterior, recusado, dissesse o mesmo.
    const { evento } = await guardarRascunho(
      mesa,
      codigo,
      periodo.empresa.id,
      rascunhoDoPeriodo({ ...entrada, tentativa: anteriores.length }),
    )
    // Order matters in this spread: the queue fields override those of the draft, and the approval
    // goes on top of both.
    mesa.gravarEvento({
      ...evento,
      ...(await entradaNaFila(mesa, evento)),
      aprovadoEm: agoraEmISO(),
      aprovadoPorNome: contexto.ator.nome,
    })
    mesa.anotar(fechando ? 'fecharMes' : 'reabrirMes', periodo.empresa.id, nomeDoPeriodo(periodo.perApur))
    return evento.id
  })
  // Runs only after the naMesa callback has finished, so the update comes after the new event was
  // recorded.
  await atualizarCompetencia(periodo)
  return { eventoId }
}
