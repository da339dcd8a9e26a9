/*
 * Builds the checklist shown before a month is closed, from obligations and counts supplied by the
 * caller; it reads and blocks nothing itself. conferenciaDoFechamento returns four items in a
 * fixed order, the first judged by conferirObrigacoes and the others by nenhum. The health rules
 * reuse obrigacaoFechada, so both agree on which situations count as done.
 */
import { SITUACAO_SUBSTITUIDA } from '@/data/base/agenda'
import { quantidadeComNome } from '@/data/calendario/textos'

/**
 * A missing or unknown situation counts as still open.
 */
export const obrigacaoFechada = (situacao: unknown): boolean => situacao === 'feita' || situacao === 'nao_se_aplica'

export const regrasDoMesFechado = {
  trava: [
    'publicar informação com vigência dentro deste mês (inclusive "valer desde" no passado)',
    'desfazer publicação que valia neste mês',
  ],
  naoTrava: [
    'o faturamento, a folha e os lançamentos do Financeiro — a operação nunca para por fechamento fiscal',
    'o que for lançado neste mês depois de fechado aparece para você como divergência, para análise',
    'desligar a Central: o mês continua fechado mesmo com ela desligada',
  ],
}

export interface EntradaDoFechamento {
  obrigacoesDoMes: readonly { nome?: string; situacao?: string }[]
  divergenciasAbertas?: number
  rascunhosAbertos?: number
  aguardandoAprovacao?: number
}

export interface ItemDoFechamento {
  id: string
  texto: string
  /** Nulo: não há o que conferir. */
  ok: boolean | null
  detalhe: string | null
}

function conferirObrigacoes(todas: EntradaDoFechamento['obrigacoesDoMes']): Pick<ItemDoFechamento, 'ok' | 'detalhe'> {
  // A que saiu da agenda ninguém mais consegue marcar.
  const doMes = todas.filter(({ situacao }) => situacao !== SITUACAO_SUBSTITUIDA)
  // A month whose obligations were all superseded also ends here: null says there was nothing to
  // check, which is not the same as passing.
  if (!doMes.length) return { ok: null, detalhe: 'a agenda ainda não tem obrigações deste mês — não dá para conferir' }
  const abertas = doMes.filter(({ situacao }) => !obrigacaoFechada(situacao)).map(({ nome }) => nome)
  if (!abertas.length) return { ok: true, detalhe: null }
  // At most two names are shown, and the parenthesis is dropped when the first open item has no
  // name. Open items O0, O2 and O3 give '3 ainda a fazer (O0, O2…)'.
  const nomes = abertas[0] ? ` (${abertas.slice(0, 2).filter(Boolean).join(', ')}${abertas.length > 2 ? '…' : ''})` : ''
  return { ok: false, detalhe: `${abertas.length} ainda a fazer${nomes}` }
}

/**
 * Just an exact zero passes. An undefined count gives ok false with no detail, so an unknown
 * number is not taken for none.
 */
const nenhum = (id: string, texto: string, quantos: number | undefined, detalhe: (n: number) => string) => ({
  id,
  texto,
  ok: quantos === 0,
  detalhe: quantos && quantos > 0 ? detalhe(quantos) : null,
})

export const conferenciaDoFechamento = (entrada: EntradaDoFechamento): ItemDoFechamento[] => [
  { id: 'obrigacoes', texto: 'Obrigações do mês marcadas como feitas', ...conferirObrigacoes(entrada.obrigacoesDoMes) },
  nenhum('divergencias', 'Divergências analisadas', entrada.divergenciasAbertas, n => `${n} em aberto`),
  nenhum(
    'rascunhos',
    'Nenhum rascunho esperando publicação',
    entrada.rascunhosAbertos,
    n =>
      `${quantidadeComNome(n, 'rascunho aberto', 'rascunhos abertos')} — se algum vale neste mês, depois de fechar ele não publica com vigência nele`,
  ),
  nenhum(
    'aprovacao',
    'Nenhuma publicação esperando o administrador',
    entrada.aguardandoAprovacao,
    n => `${n} esperando`,
  ),
]
