import { comoMapa } from '@nuvem/comum/valores'
import { inteiroPositivo } from '@/data/texto/numeros'
import { lerQuantidade } from '@/data/texto/quantidade'

/** Documento `geral` da coleção `uso_dados_config`. */
export interface AjustesDoUso {
  /** Quantos centavos de real vale um dólar. */
  cotacaoCentavos: number
  /** O que um cliente pode custar por mês sem chamar a atenção. */
  limitePadraoCentavos: number
  /** O servidor guarda todo dia o total que ele mesmo contou. */
  monitoramentoLigado: boolean
}

const AJUSTES_DE_FABRICA = { cotacaoCentavos: 540, limitePadraoCentavos: 100_00 }

export function lerAjustesDoUso(documento: unknown): AjustesDoUso {
  const { cotacaoCentavos, limitePadraoCentavos, monitoramentoLigado } = comoMapa(documento)
  return {
    cotacaoCentavos: inteiroPositivo(cotacaoCentavos) || AJUSTES_DE_FABRICA.cotacaoCentavos,
    limitePadraoCentavos: inteiroPositivo(limitePadraoCentavos) || AJUSTES_DE_FABRICA.limitePadraoCentavos,
    monitoramentoLigado: monitoramentoLigado === true,
  }
}

/** Como se digitam: "5,40" e "1.250,00". */
export interface AjustesDigitados {
  cotacao: string
  limite: string
}

const emCentavos = (texto: string): number => Math.round((lerQuantidade(texto.replaceAll('.', '')) ?? 0) * 100)

export const valoresDigitados = ({ cotacao, limite }: AjustesDigitados) => ({
  cotacaoCentavos: emCentavos(cotacao),
  limitePadraoCentavos: emCentavos(limite),
})

export function errosDosAjustes(digitados: AjustesDigitados) {
  const { cotacaoCentavos, limitePadraoCentavos } = valoresDigitados(digitados)
  return {
    cotacao:
      (cotacaoCentavos < 1_00 || cotacaoCentavos > 50_00) && 'A cotação tem de ser em reais por dólar (ex.: 5,40).',
    limite: limitePadraoCentavos <= 0 && 'O limite padrão tem de ser maior que zero.',
  }
}
