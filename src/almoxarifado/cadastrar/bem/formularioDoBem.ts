/*
 * Holds the data rules of the asset form: the values it opens with, the fields it saves and the
 * problems that stop a save. An asset, or null for a new one, becomes a flat form through
 * valoresDoFormulario, and camposDoAtivo turns the form back into asset fields, adding the
 * technical sheet. Serial numbers travel apart from the form as free text: lerSeries splits them,
 * and pendenciasDoCadastro reuses that result in its own checks. The functions share no state. The
 * chosen destination is checked here but is not among the fields camposDoAtivo returns.
 */
import type { Dia } from '@/data/calendario/dias'
import { inteiro } from '@/data/texto/numeros'
import { normalizarCodigo } from '../../bens/codigos'
import { camposDaFichaTecnica, valorDoCampo } from '../../bens/fichaTecnica'
import type { Ativo, CampoDoTipo, PropriedadeDoBem } from '../../tipos'

export const MAIS_BENS_POR_VEZ = 200

export interface FormularioDoBem {
  categoria: string
  marca: string
  modelo: string
  serie: string
  imei: string
  codigoAntigo: string
  numeroLinha: string
  operadora: string
  dataAquisicao: string
  valorCentavos: number
  notaFiscal: string
  fornecedor: string
  garantiaAte: string
  seguradora: string
  apolice: string
  seguroAte: string
  seguroValorCentavos: number
  /** Onde o bem entra; depois, só um acontecimento o leva a outro lugar. */
  destinoTipo: 'almoxarifado' | 'posto'
  destinoId: string
  localDetalhado: string
  propriedade: PropriedadeDoBem
  clienteProprietarioId: string
  locador: string
  criticidade: 'A' | 'B' | 'C'
  preventivaCadaDias: number
  observacoes: string
}

/**
 * Null gives a blank new form. The destination restarts at the almoxarifado with no id even when
 * an existing asset is passed in, so the form does not tell where that asset is now.
 */
export const valoresDoFormulario = (ativo: Partial<Ativo> | null): FormularioDoBem => ({
  categoria: ativo?.categoria ?? '',
  marca: ativo?.marca ?? '',
  modelo: ativo?.modelo ?? '',
  serie: ativo?.serie ?? '',
  imei: ativo?.imei ?? '',
  codigoAntigo: ativo?.codigoAntigo ?? '',
  numeroLinha: ativo?.numeroLinha ?? '',
  operadora: ativo?.operadora ?? '',
  dataAquisicao: ativo?.dataAquisicao ?? '',
  valorCentavos: inteiro(ativo?.valorAquisicaoCentavos),
  notaFiscal: ativo?.notaFiscal ?? '',
  fornecedor: ativo?.fornecedor ?? '',
  garantiaAte: ativo?.garantiaAte ?? '',
  seguradora: ativo?.seguradora ?? '',
  apolice: ativo?.apolice ?? '',
  seguroAte: ativo?.seguroAte ?? '',
  seguroValorCentavos: inteiro(ativo?.seguroValorCentavos),
  destinoTipo: 'almoxarifado',
  destinoId: '',
  localDetalhado: ativo?.localDetalhado ?? '',
  propriedade: ativo?.propriedade ?? 'empresa',
  clienteProprietarioId: ativo?.clienteProprietarioId ?? '',
  locador: ativo?.locador ?? '',
  criticidade: ativo?.criticidade ?? 'B',
  preventivaCadaDias: inteiro(ativo?.preventivaCadaDias),
  observacoes: ativo?.observacoes ?? '',
})

export type Especificacoes = Readonly<Record<string, string>>

/** Os valores da ficha técnica, pela chave do campo. Os de outro tipo, que o bem teve antes, ficam guardados. */
export const especificacoesDoBem = (ativo: Ativo | null, campos: readonly CampoDoTipo[]): Especificacoes => ({
  ...ativo?.especificacoes,
  ...(ativo && Object.fromEntries(campos.map(campo => [campo.chave, valorDoCampo(ativo, campo)]))),
})

/**
 * The two "as const" lists keep the literal field names, which camposDoAtivo needs to type its
 * result. A field listed here is trimmed and saved under the same name; locador and the dates stay
 * out because they are handled one by one.
 */
const TEXTOS = [
  ...(['marca', 'modelo', 'serie', 'imei', 'codigoAntigo', 'numeroLinha', 'operadora', 'notaFiscal'] as const),
  ...(['fornecedor', 'seguradora', 'apolice', 'localDetalhado', 'observacoes'] as const),
]

/** O que o formulário grava no bem; `campos` são os da ficha técnica do tipo. */
export function camposDoAtivo(
  form: FormularioDoBem,
  categoria: string,
  especificacoes: Especificacoes,
  campos: readonly CampoDoTipo[] = [],
) {
  // Object.fromEntries forgets which keys it was given, so the cast below restores them from
  // TEXTOS.
  const textos = Object.fromEntries(TEXTOS.map(campo => [campo, form[campo].trim()]))
  // Fields that depend on ownership are cleared when it changes: the client id survives only for
  // 'cliente' and the lessor only for 'locado'. The maintenance interval is rounded before it is
  // tested, so 0.4 becomes 0 and is saved as null, while 89.6 is saved as 90. The technical sheet
  // is spread last, so its keys win over an equal key above.
  return {
    ...(textos as Record<(typeof TEXTOS)[number], string>),
    categoria,
    dataAquisicao: form.dataAquisicao,
    garantiaAte: form.garantiaAte,
    seguroAte: form.seguroAte,
    valorAquisicaoCentavos: inteiro(form.valorCentavos),
    seguroValorCentavos: inteiro(form.seguroValorCentavos),
    propriedade: form.propriedade,
    clienteProprietarioId: (form.propriedade === 'cliente' && form.clienteProprietarioId) || null,
    locador: form.propriedade === 'locado' ? form.locador.trim() : '',
    criticidade: form.criticidade,
    preventivaCadaDias: Math.round(form.preventivaCadaDias) > 0 ? Math.round(form.preventivaCadaDias) : null,
    ...camposDaFichaTecnica(campos, especificacoes),
  }
}

/** Uma série por linha; as unidades que sobram ficam sem série. */
export function lerSeries(texto: string, quantidade: number): { series: string[]; erro: string | null } {
  // Blank lines vanish before counting, so a trailing line break does not count as a serial.
  const series = texto
    .split('\n')
    .map(linha => linha.trim())
    .filter(Boolean)
  const vistas = new Set<string>()
  for (const serie of series) {
    // Serials are compared in normalised form but reported as typed: after HT-901, a line with
    // ht901 counts as a repeat and the message quotes ht901.
    const chave = normalizarCodigo(serie)
    if (vistas.has(chave)) return { series, erro: `A série ${serie} está repetida no lote.` }
    vistas.add(chave)
  }
  // Only an excess is an error. Three serials for two assets give "São 3 séries para 2 bens.",
  // while two serials for three pass. A repeat returns earlier, so it hides this message.
  const demais = series.length > quantidade
  return {
    series,
    erro: demais ? `São ${series.length} séries para ${quantidade} ${quantidade === 1 ? 'bem' : 'bens'}.` : null,
  }
}

export type EtapaDoCadastro = 'oque' | 'identificacao' | 'lugar' | 'compra'
export type CampoPendente = 'categoria' | 'quantidade' | 'series' | 'destinoId' | 'dataAquisicao'
/**
 * Ties a message to the step and the field it belongs to, so a caller can lead the user to the
 * right place.
 */
export interface Pendencia {
  etapa: EtapaDoCadastro
  campo: CampoPendente
  texto: string
}

interface ParaAsPendencias {
  /** O nome do tipo, como a lista o escreve. */
  categoria: string
  consumo: boolean
  /**
   * When true, the checks on quantity, serials and destination are skipped.
   */
  editando: boolean
  quantidade: number
  textoSeries: string
  agoraISO: Dia
}

/**
 * Gathers all the problems instead of stopping at the first, in the order oque, identificacao,
 * lugar, compra. An empty list means nothing is pending.
 */
export function pendenciasDoCadastro(
  { destinoTipo, destinoId, dataAquisicao }: Pick<FormularioDoBem, 'destinoTipo' | 'destinoId' | 'dataAquisicao'>,
  { categoria, consumo, editando, quantidade, textoSeries, agoraISO }: ParaAsPendencias,
): Pendencia[] {
  const pendencias: Pendencia[] = []
  const falta = (etapa: EtapaDoCadastro, campo: CampoPendente, texto: string) =>
    pendencias.push({ etapa, campo, texto })
  // A missing type and a consumable type exclude each other, so the category gets at most one
  // message.
  if (!categoria) falta('oque', 'categoria', 'Escolha ou digite o tipo do equipamento.')
  else if (consumo)
    falta(
      'oque',
      'categoria',
      `${categoria} é material de consumo: não tem plaqueta. Cadastre no Almoxarifado ou no previsto do posto como consumo.`,
    )
  if (!editando) {
    // Number.isInteger also turns away NaN and fractions, so 2.5 fails although it lies between
    // the limits.
    if (!Number.isInteger(quantidade) || quantidade < 1 || quantidade > MAIS_BENS_POR_VEZ)
      falta('oque', 'quantidade', `A quantidade vai de 1 a ${MAIS_BENS_POR_VEZ}.`)
    const { erro } = lerSeries(textoSeries, quantidade)
    // The serial list counts only for a batch. With a quantity of 1, leftover text in the list
    // raises no error.
    if (quantidade > 1 && erro) falta('identificacao', 'series', erro)
    if (destinoTipo === 'posto' && !destinoId) falta('lugar', 'destinoId', 'Escolha o posto onde o bem está.')
  }
  // Dates are compared as text, which follows the calendar for year-first dates. Today itself
  // passes, and so does a blank date, which sorts before any other.
  if (dataAquisicao > agoraISO) falta('compra', 'dataAquisicao', 'A data da compra está no futuro.')
  return pendencias
}
