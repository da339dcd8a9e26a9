export interface AvisoAoCliente {
  id: string
  /** Aparece entre aspas nas frases. */
  nome: string
  /** O setor do cliente que cuida do assunto; sem ele, não se marca em setor nenhum. */
  paraOCliente?: string
  /** Vai também para o e-mail da fatura escrito no contrato. */
  peloContrato?: boolean
  /** Nunca vai para o e-mail do cadastro. */
  semReservaDoCadastro?: boolean
}

/** Tudo o que o sistema manda por e-mail a um cliente. */
export const ENVIOS_AO_CLIENTE: readonly AvisoAoCliente[] = [
  { id: 'operacoes.relatorio-visita', nome: 'Relatório da visita', paraOCliente: 'operacoes' },
  { id: 'operacoes.relatorio-checklist', nome: 'Relatório do checklist', paraOCliente: 'operacoes' },
  { id: 'operacoes.resumo-rondas', nome: 'Resumo da noite das rondas', paraOCliente: 'operacoes' },
  { id: 'operacoes.escolta', nome: 'Acompanhamento da escolta', paraOCliente: 'operacoes' },
  // Leva documentos das pessoas: só segue para quem foi escolhido para recebê-los.
  {
    id: 'dp.carta-apresentacao',
    nome: 'Carta de apresentação',
    paraOCliente: 'dp',
    semReservaDoCadastro: true,
  },
  { id: 'financeiro.fatura-cliente', nome: 'Fatura', paraOCliente: 'financeiro', peloContrato: true },
  { id: 'financeiro.cobranca-regua', nome: 'Cobrança', paraOCliente: 'financeiro' },
  { id: 'financeiro.medicao', nome: 'Medição', paraOCliente: 'financeiro', peloContrato: true },
]

export const enviosPorId: ReadonlyMap<string, AvisoAoCliente> = new Map(
  ENVIOS_AO_CLIENTE.map(envio => [envio.id, envio]),
)
