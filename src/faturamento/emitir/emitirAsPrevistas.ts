/*
 * Issues a chosen set of previstas, splitting them into those that must stay and those that can go
 * to the server. One early read of each invoice's circumstances feeds both the split and the
 * questions put to the user. The answers supply the due dates for the batch request, and both
 * groups come back as lines of one shape.
 */
import { podeMexerNoFaturamento, type Travas } from '../fechamento/travaFaturamento'
import type { Fatura } from '../tipos'
import { emitirFaturasEmLotes } from './emitirFaturas'
import {
  type AntesDeCada,
  lerAntesDeEmitir,
  type NomeDoCliente,
  perguntarAntesDeEmitir,
} from './perguntarAntesDeEmitir'
import { emissaoDeuCerto } from './resultadoDaEmissao'

type Contexto = Pick<Travas, 'cfgFat'> & { nomeDoCliente: NomeDoCliente }

function porQueFica(fatura: Fatura, { cfgFat }: Pick<Travas, 'cfgFat'>, antes: AntesDeCada): string | null {
  const { motivo } = podeMexerNoFaturamento({ acao: 'emitir', fatura, cfgFat, cfgDp: null })
  // The billing lock speaks first, so a locked invoice shows that reason even when it is also in
  // triage.
  if (motivo) return motivo
  // An invoice absent from the map counts as having no triage reasons and goes on to the queue.
  const { triagem = [] } = antes.get(fatura.id) ?? {}
  return triagem.length
    ? `EM TRIAGEM (${triagem.join('; ')}) — emita pelo botão "Emitir" da fatura, com a justificativa.`
    : null
}

/** Primeiro as que ficam, depois as respostas do servidor. Nulo: quem ia emitir leu o que elas têm, e desistiu. */
export async function emitirAsPrevistas(faturas: readonly Fatura[], contexto: Contexto) {
  const linhas: { fatura: Fatura; ok: boolean; texto: string; numero?: string | null }[] = []
  const fila: Fatura[] = []
  const antes = await lerAntesDeEmitir(faturas)
  for (const fatura of faturas) {
    const texto = porQueFica(fatura, contexto, antes)
    if (texto) linhas.push({ fatura, ok: false, texto })
    else fila.push(fatura)
  }
  const vencimentos = await perguntarAntesDeEmitir(fila, antes, contexto.nomeDoCliente)
  // Giving up drops the held-back lines too: the caller gets null, not a partial list.
  if (!vencimentos) return null
  const respostas = await emitirFaturasEmLotes(
    fila.map(({ id }) => ({ tipo: 'prevista', faturaId: id, dataVencimento: vencimentos.get(id) })),
  )
  // Pairing by index works because the batch call returns one result per item in order.
  // `ja-estava` counts as success, so repeating an issue shows no failure.
  const respondidas = respostas.map((resposta, i) => ({
    fatura: fila[i]!,
    ok: emissaoDeuCerto(resposta) || resposta.estado === 'ja-estava',
    texto: resposta.texto,
    numero: resposta.numero,
  }))
  return [...linhas, ...respondidas]
}
