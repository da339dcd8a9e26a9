/*
 * Converts a stock item to an editable form and back, and decides whether the form can be saved.
 * formularioDoItem turns the item into text fields, dadosDoItem turns those into the record, and
 * validarItem runs dadosDoItem itself and hands out its result only when no field has an error.
 * Numbers stay as typed text until then, so the readers can tell a blank field from an unreadable
 * one. Nothing here reads or writes storage: the other items and the sizes with stock come from
 * the caller.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { comVirgula } from '@/data/texto/numeros'
import { type ErrosPorCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { quantidadeDigitada } from '../saldos/quantidades'
import { ficamNaGrade } from '../saldos/quemGrava'
import { SEM_TAMANHO } from '../saldos/saldo'
import { categoriasDoAlmox, NATUREZAS_DO_ITEM } from '../saldos/vocabulario'
import type { CategoriaDoAlmox, ItemDoAlmoxarifado, NaturezaDoItem } from '../tiposDoMaterial'

export const FOTOS_POR_ITEM = 6
/**
 * The message in validarItem spells out 120 on its own, so both must change together.
 */
const MAIOR_NOME = 120

/**
 * Quantities and day counts are strings because the form has to hold whatever is typed, including
 * text that is not a number yet.
 */
export interface FormularioDoItem {
  nome: string
  codigo: string
  codigoBarras: string
  categoria: string
  natureza: string
  unidade: string
  marca: string
  descricao: string
  grade: string[]
  minimo: string
  maximo: string
  multiploCompra: string
  prazoEntregaDias: string
  fornecedorId: string
  fornecedorNome: string
  devolucaoDias: string
  ca: string
  caValidade: string
  caConsultadoEm: string
  vidaUtilDias: string
}

/**
 * Null gives the starting values of a new item: category "outros", nature "consumo" and unit "un".
 * Numbers become text through comVirgula, and blank entries in the size list are dropped.
 */
export function formularioDoItem(item: ItemDoAlmoxarifado | null): FormularioDoItem {
  const { epi } = item ?? {}
  return {
    nome: item?.nome ?? '',
    codigo: item?.codigo ?? '',
    codigoBarras: item?.codigoBarras ?? '',
    categoria: item?.categoria ?? 'outros',
    natureza: item?.natureza ?? 'consumo',
    unidade: item?.unidade ?? 'un',
    marca: item?.marca ?? '',
    descricao: item?.descricao ?? '',
    grade: (item?.grade ?? []).filter(Boolean),
    minimo: comVirgula(item?.minimo),
    maximo: comVirgula(item?.maximo),
    multiploCompra: comVirgula(item?.multiploCompra),
    prazoEntregaDias: comVirgula(item?.prazoEntregaDias),
    fornecedorId: item?.fornecedorId ?? '',
    fornecedorNome: item?.fornecedorNome ?? '',
    devolucaoDias: comVirgula(item?.devolucaoDias),
    ca: epi?.ca ?? '',
    caValidade: epi?.caValidade ?? '',
    caConsultadoEm: epi?.caConsultadoEm ?? '',
    vidaUtilDias: comVirgula(epi?.vidaUtilDias),
  }
}

/** Tudo o que o formulário grava, menos as fotos. */
export type DadosDoItem = Omit<ItemDoAlmoxarifado, 'id' | 'fotos' | 'ativo' | 'saldoAberturaDocId'>

/**
 * Three outcomes that must stay apart: a number, null for a blank field, which is allowed, and
 * undefined for bad text, which becomes an error.
 */
type NumeroLido = number | null | undefined

/** Nulo para o campo vazio; indefinido para o que não é um número. */
const lerNumero = (texto: string): NumeroLido => (texto.trim() ? (quantidadeDigitada(texto) ?? undefined) : null)
/**
 * Lets null through, so a blank field is still valid, and turns a fraction into undefined: "1,5"
 * is read as 1.5 and then refused.
 */
const lerInteiro = (texto: string): NumeroLido => {
  const lido = lerNumero(texto)
  return lido === null || Number.isInteger(lido) ? lido : undefined
}

const ouNulo = (texto: string): string | null => texto.trim() || null
/**
 * Only the stored value is trimmed here; the second argument must arrive trimmed, as dadosDoItem
 * leaves it. A typed " epi-2" thus matches a stored "EPI-2".
 */
const igual = (a: string | null | undefined, b: string): boolean => (a ?? '').trim().toUpperCase() === b.toUpperCase()

/** O que o formulário grava; um número que não se lê sai nulo, e `validarItem` o recusa antes. */
export function dadosDoItem(form: FormularioDoItem): DadosDoItem {
  // Gathered first so that the record below can tell whether any of it was filled in. One value is
  // enough to keep the whole group, with null for the rest; if all are null, epi itself is saved
  // as null.
  const epi = {
    ca: ouNulo(form.ca),
    caValidade: form.caValidade || null,
    caConsultadoEm: form.caConsultadoEm || null,
    vidaUtilDias: lerInteiro(form.vidaUtilDias) ?? null,
  }
  // Runs of spaces in the name shrink to one, and blank optional texts become null. The return
  // period is kept only for "emprestimo", so text left in that field after a change of nature is
  // not saved.
  return {
    nome: form.nome.trim().replace(/\s+/g, ' '),
    codigo: ouNulo(form.codigo),
    codigoBarras: ouNulo(form.codigoBarras),
    categoria: form.categoria as CategoriaDoAlmox,
    natureza: form.natureza as NaturezaDoItem,
    unidade: form.unidade.trim(),
    marca: ouNulo(form.marca),
    descricao: ouNulo(form.descricao),
    // Quem escreve "unico" diz que o item não tem tamanhos.
    grade: form.grade.map(tamanho => tamanho.trim()).filter(tamanho => tamanho && tamanho !== SEM_TAMANHO),
    minimo: lerNumero(form.minimo) ?? null,
    maximo: lerNumero(form.maximo) ?? null,
    multiploCompra: lerInteiro(form.multiploCompra) ?? null,
    prazoEntregaDias: lerInteiro(form.prazoEntregaDias) ?? null,
    fornecedorId: form.fornecedorId || null,
    fornecedorNome: ouNulo(form.fornecedorNome),
    devolucaoDias: form.natureza === 'emprestimo' ? (lerInteiro(form.devolucaoDias) ?? null) : null,
    epi: Object.values(epi).some(valor => valor !== null) ? epi : null,
  }
}

/**
 * outros may include the item being edited, as idAtual takes it out. Without idAtual nothing is
 * taken out, which suits a new item.
 */
interface ParaValidar {
  outros: readonly Pick<ItemDoAlmoxarifado, 'id' | 'nome' | 'codigo' | 'codigoBarras'>[]
  idAtual?: string
  tamanhosComSaldo: readonly string[]
}

/**
 * dados is null whenever erros holds a message, so a caller can test dados alone before saving.
 */
interface Validacao {
  erros: ErrosPorCampo<keyof FormularioDoItem>
  dados: DadosDoItem | null
}

/**
 * These three give false when the text is fine and the message otherwise, so their result goes
 * straight into erros. A blank date is accepted.
 */
const diaRuim = (dia: string) => dia !== '' && !ehDiaIso(dia) && 'Data que não existe.'
/**
 * Compares with undefined on purpose: null, from a blank field, and 0 are both valid.
 */
const diasRuins = (dias: string) => lerInteiro(dias) === undefined && 'Dias inteiros, igual ou maior que zero.'
const numeroRuim = (numero: string) => lerNumero(numero) === undefined && 'Número igual ou maior que zero.'

export function validarItem(form: FormularioDoItem, { outros, idAtual, tamanhosComSaldo }: ParaValidar): Validacao {
  // Unreadable numbers are already null in dados, the same as blank ones. That is why the number
  // checks below read the text in form again instead of trusting these values.
  const dados = dadosDoItem(form)
  const { nome, codigo, codigoBarras, grade = [], minimo, maximo } = dados
  const restantes = outros.filter(({ id }) => id !== idAtual)
  // Codes match regardless of case, while barcodes on the next line must be equal once trimmed. A
  // blank code or barcode skips the search, so many items can go without one.
  const mesmoCodigo = codigo && restantes.find(item => igual(item.codigo, codigo))
  const mesmasBarras = codigoBarras && restantes.find(item => item.codigoBarras?.trim() === codigoBarras)
  // Sizes that still have stock but are gone from the new grid. They are compared with the cleaned
  // grid, so extra spaces around a size do not count as a removal.
  const semLugar = tamanhosComSaldo.filter(tamanho => !grade.includes(tamanho))

  // Each entry is a message or an empty value. For the maximum, an unreadable number comes first,
  // then the comparison, which runs only when both limits are above zero: 10 and 5 fail, while 10
  // and 0 pass because a zero maximum sets no limit. The return period is checked only for loans,
  // in step with what dadosDoItem saves.
  const erros: Validacao['erros'] = {
    nome: !nome ? 'Dê um nome ao item.' : nome.length > MAIOR_NOME && 'Nome muito longo (até 120 letras).',
    codigo: mesmoCodigo && `Este código já é do item "${mesmoCodigo.nome}".`,
    codigoBarras: mesmasBarras && `Este código de barras já é do item "${mesmasBarras.nome}".`,
    categoria: !categoriasDoAlmox.some(({ valor }) => valor === form.categoria) && 'Escolha a categoria.',
    natureza: !NATUREZAS_DO_ITEM.some(({ valor }) => valor === form.natureza) && 'Escolha a natureza.',
    unidade: !dados.unidade && 'Escolha a unidade.',
    devolucaoDias: form.natureza === 'emprestimo' && diasRuins(form.devolucaoDias),
    grade: ficamNaGrade(semLugar),
    minimo: numeroRuim(form.minimo),
    maximo:
      numeroRuim(form.maximo) ||
      (!!maximo && !!minimo && minimo > maximo && 'O máximo não pode ser menor que o mínimo.'),
    multiploCompra: lerInteiro(form.multiploCompra) === undefined && 'Número inteiro, igual ou maior que zero.',
    prazoEntregaDias: diasRuins(form.prazoEntregaDias),
    ca: !/^\d{0,7}$/.test(form.ca.trim()) && 'O CA é só o número (até 7 dígitos), como na consulta oficial.',
    caValidade: diaRuim(form.caValidade),
    caConsultadoEm: diaRuim(form.caConsultadoEm),
    vidaUtilDias: diasRuins(form.vidaUtilDias),
  }
  // A single message in any field withholds the data.
  return { erros, dados: primeiroErro(erros) ? null : dados }
}
