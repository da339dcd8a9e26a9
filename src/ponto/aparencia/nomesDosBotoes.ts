/** Como a empresa chama cada batida. Só o nome muda: o tipo guardado é sempre um dos quatro. */
export interface NomesDosBotoes {
  entrada: string
  saida: string
  /** "automatico": o intervalo muda de nome com a hora; "fixo": um par de nomes só. */
  modoIntervalo: 'automatico' | 'fixo'
  saidaDia: string
  voltaDia: string
  saidaNoite: string
  voltaNoite: string
  /** "HH:MM" */
  noiteDe: string
  noiteAte: string
  saidaFixa: string
  voltaFixa: string
}

export const MAIOR_NOME_DE_BOTAO = 24

export const NOMES_PADRAO_DOS_BOTOES: NomesDosBotoes = {
  entrada: 'Entrada',
  saida: 'Saída',
  modoIntervalo: 'automatico',
  saidaDia: 'Saída Almoço',
  voltaDia: 'Retorno Almoço',
  saidaNoite: 'Saída Jantar',
  voltaNoite: 'Retorno Jantar',
  noiteDe: '18:00',
  noiteAte: '05:00',
  saidaFixa: 'Saída Intervalo',
  voltaFixa: 'Retorno Intervalo',
}
