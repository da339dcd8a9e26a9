/*
 * Holds the rules for editing cost centres: it turns a record into an all-text form, checks the
 * form against the other centres and turns it back into a record. The checks keep names and codes
 * unique and the tree at two levels, and they need the full list, archived centres included.
 * Refusals come back as text or null and nothing is written here, so the caller must check before
 * it saves.
 */
import { normalizarTexto } from '@/data/texto/basico'
import {
  type CentroDeCusto,
  centroAtivo,
  filhosDoCentro,
  TIPO_DE_CENTRO_POR_ID,
  TIPOS_DE_CENTRO,
} from './centrosDeCusto'

export type FormularioDoCentro = Record<'codigo' | 'nome' | 'tipo' | 'paiId' | 'responsavelUid' | 'descricao', string>

export const formularioDoCentro = (centro: Partial<CentroDeCusto> = {}): FormularioDoCentro => ({
  codigo: centro.codigo ?? '',
  nome: centro.nome ?? '',
  tipo: centro.tipo ?? '',
  paiId: centro.paiId ?? '',
  responsavelUid: centro.responsavelUid ?? '',
  descricao: centro.descricao ?? '',
})

/**
 * Numbered after `outro` is filtered out, so the codes run from 1 to 8 without a gap;
 * `operacional` gets 5.
 */
export const ESTRUTURA_SUGERIDA: readonly FormularioDoCentro[] = TIPOS_DE_CENTRO.filter(({ id }) => id !== 'outro').map(
  ({ id, rotulo, ajuda }, i) => formularioDoCentro({ codigo: String(i + 1), nome: rotulo, tipo: id, descricao: ajuda }),
)

const semSobras = (texto: string) => texto.replace(/\s+/g, ' ').trim()

/**
 * For comparison, not for storage: "financas" matches "Finanças", and extra spaces don't count.
 */
export const normalizarNomeDoCentro = (texto: string | null | undefined): string => semSobras(normalizarTexto(texto))

function erroDoNomeRepetido(nome: string, outros: readonly CentroDeCusto[]) {
  const igual = nome && outros.find(outro => normalizarNomeDoCentro(outro.nome) === normalizarNomeDoCentro(nome))
  if (!igual) return null
  // An archived centre still holds its name, so the message points to reactivating it.
  return centroAtivo(igual)
    ? `Já existe um centro chamado "${igual.nome}".`
    : `Já existe "${igual.nome}", arquivado — reative ele em vez de criar outro.`
}

function erroDoPai(pai: CentroDeCusto | undefined, id?: string) {
  if (!pai) return 'O centro de cima não existe mais.'
  if (pai.id === id) return 'Um centro não pode ficar dentro dele mesmo.'
  // A parent must itself be a root, otherwise the new child would sit on a third level.
  if (pai.paiId) return `"${pai.nome}" já está dentro de outro centro — são no máximo dois níveis.`
  return centroAtivo(pai) ? null : `"${pai.nome}" está arquivado.`
}

type Conferencia = [campo: keyof FormularioDoCentro, erro: string | false | null | undefined]

/** Sem `id`, o centro é novo. */
export function conferirCentro(form: FormularioDoCentro, centros: readonly CentroDeCusto[], id?: string) {
  const nome = semSobras(form.nome)
  const codigo = form.codigo.trim()
  // Leaves out the centre being edited, so it doesn't clash with its own name and code. For a new
  // one `id` is undefined and nobody is left out.
  const outros = centros.filter(centro => centro.id !== id)
  const donoDoCodigo = codigo && outros.find(outro => outro.codigo?.toLowerCase() === codigo.toLowerCase())
  const pai = centros.find(centro => centro.id === form.paiId)
  // One to 20 characters, starting with a letter or digit; an empty code is accepted.
  const codigoTorto = codigo && !/^[a-z\d][a-z\d.-]{0,19}$/i.test(codigo)
  // The other way to reach three levels: moving a centre that already has children under another
  // one. Archived children count too.
  const terceiroNivel = form.paiId && id && filhosDoCentro(id, centros).length > 0
  const conferencias: Conferencia[] = [
    ['nome', nome.length < 2 && 'Dê um nome ao centro de custo.'],
    ['nome', nome.length > 80 && 'Nome com mais de 80 letras — encurte.'],
    ['nome', erroDoNomeRepetido(nome, outros)],
    ['codigo', codigoTorto && 'Código só com letras, números, ponto e hífen (ex.: 1.2), sem espaço.'],
    ['codigo', donoDoCodigo && `O código ${codigo} já é de "${donoDoCodigo.nome}".`],
    ['tipo', form.tipo && !TIPO_DE_CENTRO_POR_ID.has(form.tipo) && 'Tipo desconhecido.'],
    ['paiId', form.paiId && erroDoPai(pai, id)],
    [
      'paiId',
      terceiroNivel && 'Este centro tem centros dentro dele — ele não pode ficar dentro de outro (seriam três níveis).',
    ],
    ['descricao', form.descricao.length > 500 && 'A descrição passou de 500 letras.'],
  ]
  // Keeps the order of the list above, and one field may bring several errors.
  return conferencias.flatMap(([campo, texto]) => (texto ? { campo, texto } : []))
}

export const validarCentroDeCusto = (...pedido: Parameters<typeof conferirCentro>): string[] =>
  conferirCentro(...pedido).map(({ texto }) => texto)

export function recusaDoArquivamento(centro: CentroDeCusto, centros: readonly CentroDeCusto[]): string | null {
  const ativos = filhosDoCentro(centro.id, centros).filter(centroAtivo)
  // An archived centre is not refused, since what it can do next is be reactivated.
  if (!centroAtivo(centro) || !ativos.length) return null
  return `Arquive antes os centros dentro de "${centro.nome}" (${ativos.map(({ nome }) => nome).join(', ')}).`
}

export function proximoCodigoDoCentro(centros: readonly CentroDeCusto[], paiId?: string | null): string {
  const doPai = centros.find(({ id }) => id === paiId)?.codigo
  // Without the parent's code there is no prefix to continue, so no code is suggested.
  if (paiId && !doPai) return ''
  const prefixo = paiId ? `${doPai}.` : ''
  const numeros = centros
    .filter(centro => (centro.paiId || '') === (paiId || '') && centro.codigo?.startsWith(prefixo))
    .map(({ codigo }) => codigo!.slice(prefixo.length))
    .filter(resto => /^\d+$/.test(resto))
  // One above the highest number among the siblings, leaving gaps unfilled. Under code 2 with
  // child 2.1, the rest "1" gives "2.2"; under 10 with only 10.x, "x" is not a number, so the 0
  // gives "10.1".
  return `${prefixo}${Math.max(0, ...numeros.map(Number)) + 1}`
}

export const registroDoCentro = (
  form: FormularioDoCentro,
  nomeDoResponsavel?: string | null,
): Omit<CentroDeCusto, 'id'> => ({
  nome: semSobras(form.nome),
  codigo: form.codigo.trim() || null,
  tipo: TIPO_DE_CENTRO_POR_ID.get(form.tipo)?.id ?? null,
  paiId: form.paiId || null,
  responsavelUid: form.responsavelUid || null,
  responsavelNome: (form.responsavelUid && nomeDoResponsavel) || null,
  descricao: form.descricao.trim() || null,
})
