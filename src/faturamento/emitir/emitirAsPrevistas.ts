import { podeMexerNoFaturamento, type Travas } from '../fechamento/travaFaturamento'
import type { Fatura } from '../tipos'
import type { Auditor } from './auditoriaDoFaturamento'
import { emitirFaturasEmLotes } from './emitirFaturas'
import { type NomeDoCliente, perguntarAntesDeEmitir } from './perguntarAntesDeEmitir'
import { emissaoDeuCerto } from './resultadoDaEmissao'

type Contexto = Pick<Travas, 'cfgFat'> & { auditor: Auditor; nomeDoCliente: NomeDoCliente }

function porQueFica(fatura: Fatura, { cfgFat, auditor }: Omit<Contexto, 'nomeDoCliente'>): string | null {
  const { motivo } = podeMexerNoFaturamento({ acao: 'emitir', fatura, cfgFat, cfgDp: null })
  if (motivo) return motivo
  const { emTriagem, achados } = auditor.daFatura(fatura)
  return emTriagem
    ? `EM TRIAGEM (${achados.map(({ texto }) => texto).join('; ')}) — emita pelo botão "Emitir" da fatura, com a justificativa.`
    : null
}

/** Primeiro as que ficam, depois as respostas do servidor. Nulo: quem ia emitir leu o que elas têm, e desistiu. */
export async function emitirAsPrevistas(faturas: readonly Fatura[], contexto: Contexto) {
  const linhas: { fatura: Fatura; ok: boolean; texto: string; numero?: string | null }[] = []
  const fila: Fatura[] = []
  for (const fatura of faturas) {
    const texto = porQueFica(fatura, contexto)
    if (texto) linhas.push({ fatura, ok: false, texto })
    else fila.push(fatura)
  }
  const vencimentos = await perguntarAntesDeEmitir(fila, contexto.nomeDoCliente)
  if (!vencimentos) return null
  const respostas = await emitirFaturasEmLotes(
    fila.map(({ id }) => ({ tipo: 'prevista', faturaId: id, dataVencimento: vencimentos.get(id) })),
  )
  const respondidas = respostas.map((resposta, i) => ({
    fatura: fila[i]!,
    ok: emissaoDeuCerto(resposta) || resposta.estado === 'ja-estava',
    texto: resposta.texto,
    numero: resposta.numero,
  }))
  return [...linhas, ...respondidas]
}
