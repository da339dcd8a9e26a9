/*
 * Converts a checklist template into editable form state and back into the record that is stored,
 * and validates the form in between. formularioDoModelo fills the gaps of a partial template,
 * registroDoModelo turns blanks into null and trims the items to their kind, and errosDoModelo
 * reports what blocks saving. Items pass through lerItem on the way in and again on the way out,
 * so both directions follow the same normalisation. Blank items may exist in the form;
 * itensComNome is what leaves them out.
 */
import { comoLista } from '@nuvem/comum/valores'
import { type ItemDoChecklist, lerItem, type ModeloChecklist, numeroDoCampo } from '../checklistMotor'

/**
 * Ids and the time limit use empty strings for "not chosen", which suits inputs; registroDoModelo
 * turns the empty ids back into null.
 */
export interface FormularioDoModelo {
  nome: string
  funcionarioId: string
  clienteId: string
  postoId: string
  horaLimite: string
  diasSemana: number[]
  /** Como se digita. */
  meta: string
  enviarAoCliente: boolean
  exigirAssinatura: boolean
  exigirQr: boolean
  itens: ItemDoChecklist[]
  modeloProntoId: string | null
  paraVisita: boolean
}

/**
 * With null it yields a blank form, and flags absent from the template start as false. Duplicating
 * changes just the name and the QR requirement; items keep the ids they came with.
 */
export function formularioDoModelo(
  modelo: Partial<ModeloChecklist> | null = null,
  duplicar = false,
): FormularioDoModelo {
  const { nome = '', meta, diasSemana, itens } = modelo ?? {}
  return {
    nome: duplicar ? `${nome} (cópia)` : nome,
    funcionarioId: modelo?.funcionarioId ?? '',
    clienteId: modelo?.clienteId ?? '',
    postoId: modelo?.postoId ?? '',
    horaLimite: modelo?.horaLimite ?? '',
    diasSemana: comoLista(diasSemana) as number[],
    meta: String(meta ?? ''),
    enviarAoCliente: modelo?.enviarAoCliente === true,
    exigirAssinatura: modelo?.exigirAssinatura === true,
    // As placas impressas levam o id do modelo para o qual foram feitas.
    exigirQr: !duplicar && modelo?.exigirQr === true,
    itens: comoLista(itens).map(lerItem),
    modeloProntoId: modelo?.modeloProntoId ?? null,
    paraVisita: modelo?.paraVisita === true,
  }
}

/**
 * Reads the item again and then writes the kind-specific fields for its own tipo alone, so a limit
 * left over from when the item was a number does not get stored on a yes/no item. Spreading false
 * adds no keys.
 */
function itemParaGravar(item: ItemDoChecklist, posicao: number) {
  const { id, nome, tipo, secao, ajuda, obrigatorio, critico, peso, foto, permiteNA, ...resto } = lerItem(item, posicao)
  const { respostaBoa, min, max, unidade, opcoes } = resto
  return {
    id,
    nome,
    tipo,
    secao: secao || null,
    ajuda: ajuda || null,
    obrigatorio,
    critico,
    peso,
    foto,
    permiteNA,
    ...(tipo === 'simnao' && { respostaBoa }),
    ...(tipo === 'numero' && { min, max, unidade: unidade || null }),
    ...(tipo === 'escolha' && { opcoes }),
  }
}

/**
 * The range is checked before rounding, so 0,6 gives null although it would round to 1, and 100,4
 * gives null although it would round to 100.
 */
function metaDoTexto(meta: string): number | null {
  const valor = numeroDoCampo(meta)
  return valor !== null && valor >= 1 && valor <= 100 ? Math.round(valor) : null
}

export interface NomesDoModelo {
  funcionarioNome: string | null
  clienteNome: string | null
  postoNome: string | null
}

/** O que se grava. Salvar um modelo pausado volta a ativá-lo. */
export const registroDoModelo = (form: FormularioDoModelo, nomes: NomesDoModelo) => ({
  nome: form.nome.trim(),
  funcionarioId: form.funcionarioId || null,
  clienteId: form.clienteId || null,
  postoId: form.postoId || null,
  ...nomes,
  horaLimite: form.horaLimite,
  diasSemana: form.diasSemana,
  meta: metaDoTexto(form.meta),
  enviarAoCliente: form.enviarAoCliente,
  exigirAssinatura: form.exigirAssinatura,
  exigirQr: form.exigirQr,
  modeloProntoId: form.modeloProntoId,
  paraVisita: form.paraVisita,
  itens: form.itens.map(itemParaGravar),
  status: 'Ativo' as const,
})

/**
 * A name made of spaces counts as blank.
 */
export const itensComNome = ({ itens }: Pick<FormularioDoModelo, 'itens'>): ItemDoChecklist[] =>
  itens.filter(({ nome }) => nome.trim())

/**
 * Expects blank items to be filtered out already; otherwise a list of empty rows would pass the
 * first check. It reports one problem at a time, the first reversed range found.
 */
function erroDosItens(itens: readonly ItemDoChecklist[]): string | false {
  if (!itens.length) return 'Acrescente pelo menos um item.'
  // Equal bounds are accepted, and a null bound means that side is open, so neither counts as
  // reversed.
  const trocado = itens.find(({ tipo, min, max }) => tipo === 'numero' && min !== null && max !== null && min > max)
  return !!trocado && `Em "${trocado.nome}", o menor valor é maior do que o maior: troque-os.`
}

/**
 * Each field is false when it is fine and a message when it is not.
 */
export const errosDoModelo = (form: FormularioDoModelo) => ({
  nome: !form.nome.trim() && 'Dê um nome ao checklist.',
  itens: erroDosItens(itensComNome(form)),
})

/**
 * Shared by the whole module, so two items created within the same millisecond still get different
 * ids.
 */
let criados = 0
/**
 * Both parts are in base 36: the 36th id created since the module loaded ends in "-10".
 */
export const novoIdDeItem = (): string => `it-${Date.now().toString(36)}-${(++criados).toString(36)}`

/** Sem nome: quem lê os modelos guardados daria um, e o item em branco não se grava. */
export const itemNovo = (secao = ''): ItemDoChecklist => ({
  ...lerItem({ id: novoIdDeItem(), tipo: 'conforme', secao }),
  nome: '',
})
