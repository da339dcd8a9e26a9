/*
 * Converts between a rubrica's stored settings and the fields of its dialog, where percentages are
 * text and money is integer centavos. One function fills the form from the saved data, falling
 * back on suggestions, and the other turns the edited form into the release request, leaving the
 * row, the author and the time to the caller.
 */
import { lerQuantidade, quantidadeEmTexto } from '@/data/texto/quantidade'
import { type JeitoDaRubrica, jeitoSugerido } from '../jeitoSugerido'
import type { PedidoDeLiberacao } from '../liberarRubrica'
import { verbasCorrespondentes } from '../ligacoes/sugerirLigacoes'
import type { DadosDaRubrica } from '../rubricaDaEmpresa'
import type { RubricaLancavel } from '../rubricasLancaveis'

export interface FormularioDaRubrica {
  jeito: JeitoDaRubrica
  verba: string
  adicional: string
  percentual: string
  valorCentavos: number
  diaFixo: boolean
  valorDoDiaCentavos: number
  comMotivos: boolean
  motivos: string
  repete: boolean
}

const emTexto = (numero: number | null) => (numero === null ? '' : quantidadeEmTexto(numero))

/** Em branco não é número; o ilegível é um número inválido, para ser recusado e não ignorado. */
const digitado = (texto: string) => (texto.trim() ? (lerQuantidade(texto) ?? Number.NaN) : null)

/**
 * The saved verba wins, then the first matching suggestion, then an empty string, which the form
 * treats as not chosen. The two checkboxes start ticked only when the released rubrica already has
 * a value behind them.
 */
export function abrirFormulario(dados: DadosDaRubrica, liberada?: RubricaLancavel): FormularioDaRubrica {
  const { jeito, adicionalPct, percentual } = jeitoSugerido(dados, liberada)
  return {
    jeito,
    verba: dados.verba ?? verbasCorrespondentes(dados)[0] ?? '',
    adicional: emTexto(adicionalPct),
    percentual: emTexto(percentual),
    valorCentavos: liberada?.valorPadraoCentavos ?? 0,
    diaFixo: !!liberada?.valorUnitarioCentavos,
    valorDoDiaCentavos: liberada?.valorUnitarioCentavos ?? 0,
    comMotivos: !!liberada?.motivosPadrao?.length,
    motivos: liberada?.motivosPadrao?.join('\n') ?? '',
    repete: !!liberada?.recorrentePorPadrao,
  }
}

/**
 * Fields that the chosen options hide may still hold old values, so they are cut here: 5000
 * centavos typed under 'fixo' become null once the mode is 'dias', and a default of 0 also becomes
 * null.
 */
export const liberacaoDoFormulario = ({
  jeito,
  ...form
}: FormularioDaRubrica): Omit<PedidoDeLiberacao, 'linha' | 'quem' | 'agora'> => ({
  modo: jeito,
  adicionalPct: digitado(form.adicional),
  percentualPadrao: digitado(form.percentual),
  valorUnitarioCentavos: form.diaFixo ? form.valorDoDiaCentavos : null,
  valorPadraoCentavos: ((jeito === 'informado' || jeito === 'fixo') && form.valorCentavos) || null,
  motivosPadrao: form.comMotivos ? form.motivos : '',
  recorrentePorPadrao: jeito === 'informado' && form.repete,
})
