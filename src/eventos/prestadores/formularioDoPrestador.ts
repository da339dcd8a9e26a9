/*
 * Carries a registration through editing: stored record to form, form to error messages, form to
 * the fields to save, and finally two versions to a list of changes in words. The form holds
 * blanks instead of missing values, so screens and checks need not deal with null. The CPF and the
 * PIX key are tied together: a key of type CPF follows the CPF field, except when the stored one
 * already differed. Functions chosen in the form decide which further fields are demanded and
 * saved.
 */
import type { Prestador, RespostaExtra, TipoDePix } from '@/cadastro/prestador'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mensagemDeDocumentoExistente } from '@/data/ui/pessoas/documentoExistente'
import { camposExigidos, camposExtrasPara, extrasParaGravar, problemaDosExtras } from '../ajustes/cadastroExigido'
import { formatarDinheiroDoEvento } from '../noite/contasDaNoite'
import { VIGILANTE } from '../noite/textosDosLinks'
import { valor } from '../noite/valores'
import type { EventosConfig } from '../tipos'
import { CPF_QUE_E_A_CHAVE, mesmoCpf, ROTULOS_DO_PIX, trocaOCpfDaChave } from './pixDoPrestador'

export interface FormularioDoPrestador {
  nome: string
  cpf: string
  telefone: string
  email: string
  dataNascimento: string
  endereco: string
  funcoes: string[]
  /**
   * In cents, as in the stored record.
   */
  diariaCentavos: number
  pixTipo: TipoDePix
  pixChave: string
  pixTitular: string
  cnvNumero: string
  cnvValidade: string
  reciclagemValidade: string
  observacoes: string
  status: string
  motivoBloqueio: string
  autorizaTrocas: boolean
  extras: Record<string, RespostaExtra>
}

/**
 * Without a record it gives the blank form of a new person: active, with a CPF key. The extra
 * answers are copied into a new object, so adding or replacing one in the form leaves the stored
 * record alone.
 */
export const formularioDoPrestador = (p?: Prestador | null): FormularioDoPrestador => ({
  nome: p?.nome ?? '',
  cpf: p?.cpf ?? '',
  telefone: p?.telefone ?? '',
  email: p?.email ?? '',
  dataNascimento: p?.dataNascimento ?? '',
  endereco: p?.endereco ?? '',
  funcoes: p?.funcoes ?? [],
  diariaCentavos: valor(p?.diariaPadraoCentavos),
  pixTipo: p?.pixTipo ?? 'cpf',
  pixChave: p?.pixChave ?? '',
  pixTitular: p?.pixTitular ?? '',
  cnvNumero: p?.cnvNumero ?? '',
  cnvValidade: p?.cnvValidade ?? '',
  reciclagemValidade: p?.reciclagemValidade ?? '',
  observacoes: p?.observacoes ?? '',
  status: p?.status ?? 'Ativo',
  motivoBloqueio: p?.motivoBloqueio ?? '',
  autorizaTrocas: p?.podeAutorizarSubstituicao === true,
  extras: { ...p?.camposExtras },
})

/**
 * A chave do tipo CPF é o da ficha. A que ficou guardada com outro número, ou em branco, continua assim até alguém a
 * acertar: é para onde vai o dinheiro da pessoa.
 */
export function chaveDoFormulario(
  { pixTipo, pixChave, cpf }: Pick<FormularioDoPrestador, 'pixTipo' | 'pixChave' | 'cpf'>,
  guardado: Prestador | null,
): string {
  // Other kinds of key are used just as typed.
  if (pixTipo !== 'cpf') return pixChave
  const { pixChave: chave = '', pixTipo: tipo = 'cpf' } = guardado ?? {}
  // Holds when the stored key is of type CPF, was not touched in the form, and has digits unlike
  // the stored CPF. With CPF 111 and key 222 on record, correcting the CPF to 333 still returns
  // 222; had the key been 111, the result would be 333.
  const porAcertar = !!guardado && tipo === 'cpf' && pixChave === chave && !mesmoCpf(chave, guardado.cpf)
  return porAcertar ? chave : cpf
}

/** Estes têm as suas próprias frases, ou não se digitam. */
const FORA_DA_LISTA: ReadonlySet<string> = new Set(['foto', 'cnv', 'reciclagem'])

function camposQueFaltam(form: FormularioDoPrestador, config: EventosConfig): string | false {
  // Required fields are looked up here by id, as form field names. The extras are blanked because
  // they are an object with a check of their own, and an id with no match in the form counts as
  // missing. An empty list of functions turns into empty text and so is missing too.
  const valores: Record<string, string> = { ...form, extras: '' } as never
  const faltam = camposExigidos(config, form.funcoes)
    .filter(c => !FORA_DA_LISTA.has(c.id) && !String(valores[c.id] ?? '').trim())
    .map(c => c.rotulo)
  return faltam.length > 0 && `Este cadastro exige: ${faltam.join(', ')}.`
}

/**
 * One entry per check, holding the message when it fails. With `pixPreso`, changing a CPF that
 * serves as the key is refused before looking for another registration with the same document, so
 * that message wins. New registrations have no stored key and go straight to the duplicate check.
 */
export function errosDoPrestador(
  form: FormularioDoPrestador,
  config: EventosConfig,
  todos: readonly Prestador[],
  guardado?: Prestador | null,
  pixPreso = false,
) {
  // The licence and the retraining date are demanded of this function alone. An expired date
  // passes here: what is checked is that a valid day was filled in.
  const vigilante = form.funcoes.includes(VIGILANTE)
  return {
    nome: !form.nome.trim() && 'Informe o nome do prestador.',
    funcoes: !form.funcoes.length && 'Marque ao menos uma função (Vigilante, ASG...).',
    cnv:
      vigilante &&
      (!form.cnvNumero.trim() || !ehDiaIso(form.cnvValidade)) &&
      'Para vigilante, preencha o número e a validade da CNV — sem a carteira em dia ele não pode ser escalado em segurança.',
    reciclagem:
      vigilante &&
      !ehDiaIso(form.reciclagemValidade) &&
      'Para vigilante, preencha o vencimento da reciclagem — vencida, ele não pode trabalhar, e a fiscalização confere junto com a CNV.',
    exigidos: camposQueFaltam(form, config),
    extras: problemaDosExtras(camposExtrasPara(config, form.funcoes), form.extras),
    cpf:
      pixPreso && trocaOCpfDaChave(guardado, form.cpf)
        ? CPF_QUE_E_A_CHAVE
        : mensagemDeDocumentoExistente('prestadores', { cpf: form.cpf }, todos, guardado?.id),
  }
}

interface Autor {
  nome: string
  agora: string
}

export function prestadorParaGravar(
  form: FormularioDoPrestador,
  guardado: Prestador | null,
  config: EventosConfig,
  { nome, agora }: Autor,
): Partial<Prestador> {
  // Compared with the form below so that who granted the power, and when, is written just when it
  // changes. Saving any other edit leaves both fields out of the result, keeping the original
  // grant; withdrawing the power sets them to null.
  const tinha = guardado?.podeAutorizarSubstituicao === true
  const poder =
    form.autorizaTrocas === tinha
      ? {}
      : form.autorizaTrocas
        ? { autorizadorConcedidoPor: nome || 'Administração', autorizadorConcedidoEm: agora }
        : { autorizadorConcedidoPor: null, autorizadorConcedidoEm: null }
  const dias = { cnvValidade: form.cnvValidade, reciclagemValidade: form.reciclagemValidade }
  // The PIX key comes from chaveDoFormulario and not straight from the form, or a corrected CPF
  // would leave the old number as the key. The blocking reason is emptied for any other status.
  // Filling in the address ends the provisional state; with a blank address `provisorio` is absent
  // from the result rather than set.
  return {
    nome: form.nome.trim(),
    cpf: form.cpf.trim(),
    telefone: form.telefone.trim(),
    email: form.email.trim(),
    dataNascimento: form.dataNascimento,
    endereco: form.endereco.trim(),
    observacoes: form.observacoes.trim(),
    funcoes: form.funcoes,
    diariaPadraoCentavos: form.diariaCentavos,
    cnvNumero: form.cnvNumero.trim(),
    ...dias,
    status: form.status,
    motivoBloqueio: form.status === 'Bloqueado' ? form.motivoBloqueio.trim() : '',
    pixTipo: form.pixTipo,
    pixChave: chaveDoFormulario(form, guardado).trim(),
    pixTitular: form.pixTitular.trim(),
    camposExtras: extrasParaGravar(form.extras, config, form.funcoes),
    podeAutorizarSubstituicao: form.autorizaTrocas,
    ...poder,
    ...(form.endereco.trim() && { provisorio: false }),
  }
}

const MAXIMO_DE_MUDANCAS = 30

/**
 * The order here is the order of the list of changes. A saved field without a label, such as
 * `provisorio` or who granted the power, does not appear in it.
 */
const ROTULOS: readonly [keyof Prestador, string][] = [
  ['nome', 'Nome'],
  ['cpf', 'CPF'],
  ['telefone', 'Telefone'],
  ['email', 'E-mail'],
  ['dataNascimento', 'Nascimento'],
  ['endereco', 'Endereço'],
  ['funcoes', 'Funções'],
  ['diariaPadraoCentavos', 'Diária padrão'],
  ['pixTipo', 'Tipo da chave PIX'],
  ['pixChave', 'Chave PIX'],
  ['pixTitular', 'Titular do PIX'],
  ['cnvNumero', 'CNV'],
  ['cnvValidade', 'Validade da CNV'],
  ['reciclagemValidade', 'Reciclagem'],
  ['status', 'Situação'],
  ['motivoBloqueio', 'Motivo do bloqueio'],
  ['podeAutorizarSubstituicao', 'Autoriza trocas na porta'],
  ['observacoes', 'Observações'],
  ['camposExtras', 'Campos do cadastro'],
]

/**
 * Changes are detected by comparing these words, not the raw values, so two values that read alike
 * count as unchanged.
 */
function emPalavras(campo: keyof Prestador, v: unknown): string {
  // Null, undefined, blank text and an empty list all read as a dash, so going from one to another
  // is no change. It also has to precede the object case, since typeof null is 'object'.
  if (v === undefined || v === null || v === '' || (Array.isArray(v) && !v.length)) return '—'
  // A daily rate of zero reads as not filled in, instead of as an amount.
  if (campo === 'diariaPadraoCentavos') return v ? formatarDinheiroDoEvento(v) : '—'
  if (campo === 'pixTipo') return ROTULOS_DO_PIX[v as TipoDePix] ?? String(v)
  if (typeof v === 'boolean') return v ? 'sim' : 'não'
  if (Array.isArray(v)) return v.join(', ')
  // Only the answers are shown, without the ids of their fields. Lists were handled above, as they
  // are objects too.
  if (typeof v === 'object') return Object.values(v).map(String).join(', ') || '—'
  return ehDiaIso(v) ? diaBr(v) : String(v)
}

/** O que mudou na ficha, com as palavras de quem a lê. */
export const mudancasDoPrestador = (antes: Partial<Prestador>, depois: Partial<Prestador>) =>
  ROTULOS.filter(([campo]) => campo in depois)
    .map(([campo, rotulo]) => ({
      campo: rotulo,
      de: emPalavras(campo, antes[campo]),
      para: emPalavras(campo, depois[campo]),
    }))
    .filter(({ de, para }) => de !== para)
    .slice(0, MAXIMO_DE_MUDANCAS)
