/*
 * Looks after the sessions themselves: closes them, corrects their lines against the titles as
 * they are now, and keeps the marks of who is present. Each operation reads the session again
 * inside the transaction. When lines change, the header is recalculated from the changed batch
 * before both are saved together.
 */
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import type { ContaFinanceira } from '../../../contas/tipos'
import { carimbosDaConta } from '../carimbos'
import { ignoradasDeVez } from '../jaFeitas'
import { chaveDeProva, linhaFeita, linhaReaberta } from '../linha'
import { planejarConferencia } from '../planejarConferencia'
import { recusarSe } from '../recusa'
import { encerrarSessao, presentesNaSessao, recalcularSessao } from '../sessao'
import type { SessaoDeConciliacao } from '../tipos'
import {
  anotarConclusao,
  anotarNaSessao,
  lerCarimbados,
  lerLote,
  lerOutrasFilas,
  lerSessao,
  lerSessaoAberta,
  type MesaDaConciliacao,
  salvarSessao,
} from './mesa'
import { operacao } from './operacao'

const naSessao = z.object({ sessaoId: umId })

export const encerrar = operacao(
  naSessao.extend({ motivo: z.string().max(500) }),
  async ({ sessaoId, motivo }, mesa) => {
    const { cabecalho: antes, conta } = await lerSessao(mesa, sessaoId)
    const { cabecalho, recusa } = encerrarSessao(antes, motivo, mesa.ato)
    // Must come before the save and the note, which count on `encerrada` being filled in.
    recusarSe(recusa)
    // No batches go along because only the header changes; the save also frees the account's
    // pointer if it was this session's.
    salvarSessao(mesa, conta, cabecalho, [])
    anotarNaSessao(mesa, 'encerrou', cabecalho, cabecalho.encerrada!.motivo)
    return null
  },
)

/** O mesmo movimento pode estar em várias filas da conta: pede-se numa só. */
async function pendentesNoutraFila(mesa: MesaDaConciliacao, conta: ContaFinanceira, sessaoId: string) {
  const outras = await lerOutrasFilas(mesa, conta, ({ estado }) => estado === 'aberta')
  // The session the account points to is read apart, as `lerOutrasFilas` skips it. When there is
  // none, the null passes this filter, hence the `?.` on the next line.
  const filas = [await lerSessaoAberta(mesa, conta), ...outras].filter(fila => fila?.cabecalho.id !== sessaoId)
  const linhas = filas.flatMap(fila => fila?.lotes ?? []).flatMap(lote => lote.linhas)
  return new Set(linhas.filter(({ estado }) => estado === 'pendente').map(chaveDeProva))
}

/** Quantas linhas mudaram. A página só diz o lote: o que curar sai dos títulos e da conta, relidos aqui. */
export const curar = operacao(naSessao.extend({ loteId: umId }), async ({ sessaoId, loteId }, mesa) => {
  const [{ cabecalho: antes, conta }, lote] = [await lerSessao(mesa, sessaoId), await lerLote(mesa, sessaoId, loteId)]
  // A concluded session goes on, since a settlement undone elsewhere may have to reopen one of its
  // lines.
  if (!lote || antes.estado === 'encerrada') return 0
  const dias = lote.linhas.map(({ data }) => data)
  const carimbos = carimbosDaConta(await lerCarimbados(mesa, dias), conta.id)
  const todas = planejarConferencia({ lotes: [lote], carimbos, ignorada: ignoradasDeVez(conta) })
  const reabre = todas.some(({ tipo }) => tipo === 'reabrir')
  // The other queues are read only if some line would reopen; the common case is spared those
  // reads.
  const noutra = reabre ? await pendentesNoutraFila(mesa, conta, sessaoId) : new Set<string>()
  // A line whose movement is already pending in another queue stays closed here. This holds back
  // only reopenings, not conclusions.
  const aReabrir = new Set(lote.linhas.filter(linha => !noutra.has(chaveDeProva(linha))).map(({ fitid }) => fitid))
  const curas = todas.filter(({ tipo, fitid }) => tipo === 'concluir' || aReabrir.has(fitid))
  if (!curas.length) return 0
  // Reopened lines show the automatic name but keep the `porUid` of whoever triggered the check.
  const sozinha = { ...mesa.ato, porNome: 'Conferência automática' }
  const linhas = lote.linhas.map(linha => {
    const cura = curas.find(({ fitid }) => fitid === linha.fitid)
    if (cura?.tipo === 'concluir') return linhaFeita(linha, { ...cura.feito, ...mesa.ato })
    return cura ? linhaReaberta(linha, sozinha, 'a baixa foi desfeita em outra tela') : linha
  })
  const { cabecalho, concluiuAgora } = recalcularSessao(antes, [{ ...lote, linhas }], mesa.ato)
  salvarSessao(mesa, conta, cabecalho, [{ ...lote, linhas }])
  if (concluiuAgora) anotarConclusao(mesa, cabecalho)
  return curas.length
})

/** De passagem, saem as marcas de quem fechou a aba sem avisar. */
async function gravarPresenca(mesa: MesaDaConciliacao, sessaoId: string, minha: SessaoDeConciliacao['presenca']) {
  const { presenca = {} } = (await lerSessao(mesa, sessaoId)).cabecalho
  const outros = presentesNaSessao(presenca, mesa.ato.porUid, Date.now()).map(({ uid }) => [uid, presenca[uid]])
  // `minha` is spread last, so a new mark replaces an older one of the same person. On leaving it
  // is empty and adds nothing.
  mesa.t.atualizar(`${mesa.raiz}/conciliacoes/${sessaoId}`, { presenca: { ...Object.fromEntries(outros), ...minha } })
  return null
}

export const marcarPresenca = operacao(naSessao, ({ sessaoId }, mesa) =>
  gravarPresenca(mesa, sessaoId, { [mesa.contexto.ator.uid]: { nome: mesa.ato.porNome, em: mesa.ato.em } }),
)

export const sairDaPresenca = operacao(naSessao, ({ sessaoId }, mesa) => gravarPresenca(mesa, sessaoId, {}))
