import type { Candidato } from '../casar/agendaDeTitulos'
import { baixasAConfirmar } from '../casar/baixasAConfirmar'
import { sugerirConciliacao } from '../casar/sugerirConciliacao'
import type { Titulos, TransacaoDoExtrato } from '../casar/tipos'
import { ehDosEventos } from '../casar/titulo'

export interface DinheiroDeEvento {
  titulo: Candidato
  /** A baixa já está lançada, e a linha só a confirma. */
  jaBaixado: boolean
  aviso: string
}

/** A fatura de um evento, ou o Pix de uma diária, com o valor exato desta linha: lançá-la à parte o contaria duas vezes. */
export function dinheiroDeEvento(
  titulos: Titulos,
  transacao: TransacaoDoExtrato,
  contaId: string | undefined,
): DinheiroDeEvento | null {
  const pedido = {
    faturas: titulos.faturas.filter(ehDosEventos),
    despesas: titulos.despesas.filter(ehDosEventos),
    transacoes: [transacao],
    fitidsUsados: new Set<string>(),
    contaId,
  }
  const aConfirmar = baixasAConfirmar(pedido).get(transacao.fitid)?.[0]
  const titulo = aConfirmar ?? sugerirConciliacao(pedido).linhas[0]?.candidatos.find(({ valorExato }) => valorExato)
  if (!titulo) return null
  const { descricao, lado } = titulo
  const qual = descricao.charAt(0).toLowerCase() + descricao.slice(1)
  const novo = lado === 'fatura' ? 'um recebimento' : 'uma despesa'
  const aviso = `Este valor é o da ${qual}. Criar ${novo} contaria o dinheiro duas vezes.`
  return { titulo, jaBaixado: !!aConfirmar, aviso }
}
