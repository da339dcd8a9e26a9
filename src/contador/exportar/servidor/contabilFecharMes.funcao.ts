/*
 * Closes a past month for a company once the responsible accountant has typed the company's name.
 * The closing and its audit note are written in one transaction, so neither exists without the
 * other. Later changes to titles of that month are compared against the moment recorded here.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { umId } from '@/data/servidor/umId'
import { ehContadorResponsavel } from '../../direitos'
import { nomeConfere } from '../../pecas/nomeConfere'
import { lerEmpresa } from '../../servidor/empresaDaCentral'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { umMes } from '../../servidor/umMes'
import { FECHAMENTOS } from '../../valores/tipos'
import { type FechamentoDoContador, idDoFechamento, recusaDoFechamento } from '../mesFechado'

export default funcaoDaCentral({
  entrada: z.object({ empresaId: umId, competencia: umMes, nomeDigitado: z.string() }),
  quem: ehContadorResponsavel,
  async executar({ empresaId, competencia, nomeDigitado }, contexto) {
    const { banco, ator } = contexto
    // Read first because the typed name is checked against it.
    const { nome } = await lerEmpresa(contexto, empresaId)
    const problema = recusaDoFechamento(competencia, hoje())
    if (problema) throw recusa(problema)
    if (!nomeConfere(nomeDigitado, nome)) throw recusa('Digite o nome da empresa para confirmar.')
    await banco.transacao(async t => {
      // The id is fixed by company and month, so reading it inside the transaction is enough to
      // stop two requests from both closing the month.
      const caminho = `orgs/${ator.orgId}/${FECHAMENTOS}/${idDoFechamento(empresaId, competencia)}`
      if (await t.ler(caminho)) throw recusa('Este mês já está fechado.')
      t.criar(caminho, {
        empresaId,
        competencia,
        fechadoEm: agoraEmISO(),
        fechadoPorUid: ator.uid,
        fechadoPorNome: ator.nome,
      } satisfies Omit<FechamentoDoContador, 'id'>)
      anotarNaCentral(t, ator, { acao: 'fechar-mes', empresaId, alvo: mesBr(competencia) })
    })
  },
})
