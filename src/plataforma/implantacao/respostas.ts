import { ehMapa } from '@nuvem/comum/valores'
import { limparDocumento } from '@/data/texto/documento'
import type { ItemDaResposta, PerguntaDaImplantacao, RascunhoDaResposta, RespostaDaImplantacao, Valores } from './tipos'
import {
  camposQueFaltam,
  campoVisivel,
  FORMA_DO_ID,
  type ItensDaLista,
  respostaParaTexto,
  semValor,
  verificarValorDoCampo,
} from './valoresDosCampos'

const MAXIMO_DE_ITENS = 50
export const MAXIMO_DE_EMPRESAS = 50
/** Em bytes do JSON: cabe, com folga, num documento do banco. */
const TAMANHO_MAXIMO_DA_RESPOSTA = 500_000

export const maximoDeItens = ({ item }: Pick<PerguntaDaImplantacao, 'item'>): number => item?.maximo ?? MAXIMO_DE_ITENS

export function respostaEmBranco({ forma }: Pick<PerguntaDaImplantacao, 'forma'>): RascunhoDaResposta {
  if (forma === 'unica') return { forma, valores: {} }
  return forma === 'lista' ? { forma, itens: [] } : { forma, porEmpresa: {} }
}

const todosVazios = (valores: Valores): boolean => Object.values(valores).every(semValor)

export function respostaVazia(resposta: RespostaDaImplantacao): boolean {
  if (resposta.forma === 'unica') return todosVazios(resposta.valores)
  return resposta.forma === 'lista' ? !resposta.itens.length : Object.values(resposta.porEmpresa).every(todosVazios)
}

/** Os valores guardados como se digitam, sem os vazios e sem o que não é da pergunta. */
export function valoresParaTexto({ campos }: Pick<PerguntaDaImplantacao, 'campos'>, valores: Valores): Valores<string> {
  const textos = campos.map(campo => [campo.id, respostaParaTexto(campo, valores[campo.id])] as const)
  return Object.fromEntries(textos.filter(([, texto]) => texto !== ''))
}

/** O rascunho de uma resposta guardada; uma de outra forma não se aproveita. */
export function ajustarRespostaAForma(
  pergunta: PerguntaDaImplantacao,
  resposta: RespostaDaImplantacao | null | undefined,
): RascunhoDaResposta {
  if (resposta?.forma !== pergunta.forma) return respostaEmBranco(pergunta)
  const emTexto = (valores: Valores) => valoresParaTexto(pergunta, valores)
  if (resposta.forma === 'unica') return { forma: 'unica', valores: emTexto(resposta.valores) }
  if (resposta.forma === 'lista')
    return { forma: 'lista', itens: resposta.itens.map(({ _id, valores }) => ({ _id, valores: emTexto(valores) })) }
  const porEmpresa = Object.entries(resposta.porEmpresa).map(([id, valores]) => [id, emTexto(valores)])
  return { forma: 'porEmpresa', porEmpresa: Object.fromEntries(porEmpresa) }
}

const LETRAS_DO_ID = 'abcdefghijklmnopqrstuvwxyz0123456789'

export const idDeItemDaResposta = (aleatorio: () => number = Math.random): string =>
  Array.from({ length: 10 }, () => LETRAS_DO_ID[Math.floor(aleatorio() * 36) % 36]).join('')

export interface ErroDaResposta {
  /** O id do item ou da empresa; na planilha, o número da linha. */
  item?: string | number
  campo?: string
  mensagem: string
}

type Recusa = { ok: false; erros: ErroDaResposta[] }
export type ValoresValidados = { ok: true; valores: Valores } | Recusa
export type RespostaValidada = { ok: true; valor: RespostaDaImplantacao } | Recusa

const recusar = (mensagem: string, item?: string | number): Recusa => ({
  ok: false,
  erros: [{ ...(item !== undefined && { item }), mensagem }],
})

const FORMATO_ERRADO = 'Resposta em formato errado.'

/** Os obrigatórios não se cobram aqui: um rascunho se salva pela metade. */
export function validarValores(
  { campos }: Pick<PerguntaDaImplantacao, 'campos'>,
  valores: unknown,
  item?: string | number,
): ValoresValidados {
  if (!ehMapa(valores)) return recusar(FORMATO_ERRADO, item)
  const doItem = item === undefined ? {} : { item }
  const erros: ErroDaResposta[] = Object.keys(valores)
    .filter(chave => !campos.some(({ id }) => id === chave))
    .map(chave => ({ ...doItem, campo: chave.slice(0, 40), mensagem: 'Este campo não é desta pergunta.' }))
  const aceitos: Record<string, Valores[string]> = {}
  // Uma condição pode olhar um campo que vem depois do seu.
  const semCondicaoAntes = [...campos.filter(campo => !campo.mostrarSe), ...campos.filter(campo => campo.mostrarSe)]
  for (const campo of semCondicaoAntes) {
    if (!campoVisivel(campo, aceitos)) continue
    const lido = verificarValorDoCampo(campo, valores[campo.id])
    if (!lido.ok) erros.push({ ...doItem, campo: campo.id, mensagem: lido.erro })
    else if (lido.valor !== undefined) aceitos[campo.id] = lido.valor
  }
  return erros.length ? { ok: false, erros } : { ok: true, valores: aceitos }
}

/** Junta o que cada conjunto de valores deu: um só erro recusa a resposta inteira, com todos os erros dela. */
function validarCadaUm<T>(
  pergunta: PerguntaDaImplantacao,
  partes: readonly (ErroDaResposta | { id: string; valores: unknown })[],
  montar: (id: string, valores: Valores) => T,
): { ok: true; prontos: T[] } | Recusa {
  const erros: ErroDaResposta[] = []
  const prontos: T[] = []
  for (const parte of partes) {
    const lida =
      'mensagem' in parte ? { ok: false as const, erros: [parte] } : validarValores(pergunta, parte.valores, parte.id)
    if (!lida.ok) erros.push(...lida.erros)
    else if ('id' in parte) prontos.push(montar(parte.id, lida.valores))
  }
  return erros.length ? { ok: false, erros } : { ok: true, prontos }
}

function validarLista(pergunta: PerguntaDaImplantacao, itens: unknown): RespostaValidada {
  if (!Array.isArray(itens)) return recusar(FORMATO_ERRADO)
  const maximo = maximoDeItens(pergunta)
  if (itens.length > maximo) return recusar(`No máximo ${maximo} itens.`)
  const vistos = new Set<string>()
  const partes = itens.map((item: unknown) => {
    const { _id, valores } = ehMapa(item) ? item : {}
    if (typeof _id !== 'string' || !FORMA_DO_ID.test(_id) || vistos.has(_id))
      return { mensagem: 'Item da lista sem identificação.' }
    vistos.add(_id)
    return { id: _id, valores }
  })
  const lidos = validarCadaUm(pergunta, partes, (_id, valores): ItemDaResposta => ({ _id, valores }))
  return lidos.ok ? { ok: true, valor: { forma: 'lista', itens: lidos.prontos } } : lidos
}

function validarPorEmpresa(pergunta: PerguntaDaImplantacao, porEmpresa: unknown): RespostaValidada {
  if (!ehMapa(porEmpresa)) return recusar(FORMATO_ERRADO)
  const empresas = Object.entries(porEmpresa)
  if (empresas.length > MAXIMO_DE_EMPRESAS) return recusar(`No máximo ${MAXIMO_DE_EMPRESAS} empresas.`)
  const partes = empresas.map(([id, valores]) =>
    FORMA_DO_ID.test(id) ? { id, valores } : { mensagem: 'Empresa sem identificação.' },
  )
  const lidas = validarCadaUm(pergunta, partes, (id, valores) => [id, valores] as const)
  return lidas.ok ? { ok: true, valor: { forma: 'porEmpresa', porEmpresa: Object.fromEntries(lidas.prontos) } } : lidas
}

function validarPelaForma(pergunta: PerguntaDaImplantacao, resposta: Record<string, unknown>): RespostaValidada {
  if (pergunta.forma === 'lista') return validarLista(pergunta, resposta.itens)
  if (pergunta.forma === 'porEmpresa') return validarPorEmpresa(pergunta, resposta.porEmpresa)
  const lidos = validarValores(pergunta, resposta.valores)
  return lidos.ok ? { ok: true, valor: { forma: 'unica', valores: lidos.valores } } : lidos
}

const bytesDe = (valor: unknown): number => new TextEncoder().encode(JSON.stringify(valor)).length

/** Do rascunho ao que se guarda. A página a usa para avisar na hora; quem decide é o servidor, com a mesma regra. */
export function validarResposta(pergunta: PerguntaDaImplantacao, resposta: unknown): RespostaValidada {
  if (!ehMapa(resposta) || resposta.forma !== pergunta.forma) return recusar(FORMATO_ERRADO)
  const validada = validarPelaForma(pergunta, resposta)
  return validada.ok && bytesDe(validada.valor) > TAMANHO_MAXIMO_DA_RESPOSTA
    ? recusar('Resposta grande demais. Divida em partes ou use a planilha.')
    : validada
}

/** Sem ela a área não fica completa. */
export const perguntaObrigatoria = ({ campos, item }: Pick<PerguntaDaImplantacao, 'campos' | 'item'>): boolean =>
  !item?.opcional && campos.some(({ obrigatorio }) => obrigatorio)

/**
 * Tem todos os campos obrigatórios: os de cada item de uma lista, ou os de cada empresa do grupo. Sem resposta, só está
 * completa a que não é obrigatória.
 */
export function respostaCompleta(
  pergunta: Pick<PerguntaDaImplantacao, 'campos' | 'item'>,
  resposta: RespostaDaImplantacao | null | undefined,
  idsDasEmpresas: readonly string[],
  itensDe?: ItensDaLista,
): boolean {
  const completos = (valores: Valores = {}) => !camposQueFaltam(pergunta.campos, valores, itensDe).length
  if (!resposta || (resposta.forma === 'lista' && !resposta.itens.length)) return !perguntaObrigatoria(pergunta)
  if (resposta.forma === 'unica') return completos(resposta.valores)
  if (resposta.forma === 'lista') return resposta.itens.every(({ valores }) => completos(valores))
  return idsDasEmpresas.length > 0 && idsDasEmpresas.every(id => completos(resposta.porEmpresa[id]))
}

/** O CPF ou o CNPJ dos valores, sem pontuação; "" quando não há. */
export function documentoDosValores({ campos }: Pick<PerguntaDaImplantacao, 'campos'>, valores: Valores): string {
  const documentos = campos.filter(({ tipo }) => tipo === 'cpf' || tipo === 'cnpj')
  return documentos.map(({ id }) => limparDocumento(valores[id])).find(Boolean) ?? ''
}

export interface ItemParaEscolher {
  id: string
  nome: string
  /** Sem pontuação; "" quando não há. */
  documento: string
}

/** Os itens de uma lista respondida, para os campos em que se escolhe um deles. */
export function itensParaEscolher(
  pergunta: PerguntaDaImplantacao,
  resposta: RespostaDaImplantacao | null | undefined,
): ItemParaEscolher[] {
  if (resposta?.forma !== 'lista' || !pergunta.item) return []
  const { tituloDoItem } = pergunta.item
  return resposta.itens.map(({ _id, valores }) => ({
    id: _id,
    nome: respostaParaTexto({ tipo: 'texto' }, valores[tituloDoItem]),
    documento: documentoDosValores(pergunta, valores),
  }))
}
