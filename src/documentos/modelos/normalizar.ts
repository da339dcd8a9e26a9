/*
 * Rebuilds a document template field by field from an unknown value, so the result has the shape
 * the rest of the program expects. Small readers cut, trim or choose a fallback for a single
 * value; the block and question normalisers are built on them, and the exported function joins
 * their results. A wrong simple value falls back to a default, while an unusable block or question
 * drops out of its list. The whole result is null only when the value is not a map, the name is
 * blank or the blocks are not an array.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ehMapa } from '@nuvem/comum/valores'
import {
  ALVOS,
  type Alinhamento,
  type AlvoDoModelo,
  type BlocoDoModelo,
  type BlocoDoTipo,
  FORMATOS_DA_PERGUNTA,
  type FormatoDaPergunta,
  limitesDoModelo as L,
  type ModeloDeDocumento,
  type PerguntaDoModelo,
  SETORES_DO_MODELO,
  TIPOS_DE_BLOCO,
  TIPOS_DE_DOCUMENTO,
  type TipoDeBloco,
  type TipoDeDocumento,
} from './modelo'

type Solto = Record<string, unknown>

/**
 * One to forty characters, with no dot. CONDICAO does accept a dot, because a condition may name a
 * derived field and not just a question.
 */
const CHAVE_DA_PERGUNTA = /^[a-z][a-z0-9_]{0,39}$/
const CONDICAO = /^[a-z][a-z0-9_.]{0,59}$/
const IMAGEM = /^data:image\/(?:png|jpe?g|webp);base64,[a-z\d+/]+=*$/i
const ALINHAMENTOS: ReadonlySet<unknown> = new Set<Alinhamento>(['esquerda', 'centro', 'direita', 'justificado'])

/**
 * Whatever is not a string becomes '', so callers can use the result directly as a truth test.
 */
const cortar = (valor: unknown, maximo: number): string => (typeof valor === 'string' ? valor.slice(0, maximo) : '')
/**
 * Cuts first and trims afterwards, so leading spaces use up the limit: '  abc' with a maximum of 3
 * gives 'a'.
 */
const aparar = (valor: unknown, maximo: number): string => cortar(valor, maximo).trim()
const lista = (valor: unknown, maximo: number): unknown[] => (Array.isArray(valor) ? valor.slice(0, maximo) : [])
/**
 * The cut comes before the filter, so entries that are not maps still count towards the maximum.
 */
const soltos = (valor: unknown, maximo: number): Solto[] => lista(valor, maximo).filter(ehMapa)

/**
 * Object.hasOwn keeps inherited names such as 'toString' from passing as an option.
 */
const conhecidoOu = <C extends string>(valor: unknown, opcoes: Readonly<Record<C, unknown>>, senao: C): C =>
  typeof valor === 'string' && Object.hasOwn(opcoes, valor) ? (valor as C) : senao

/**
 * Rounds, then clamps: between 10 and 100 with fallback 40, '12.6' gives 13, 250 gives 100 and
 * 'abc' gives 40. Blank strings are screened out first because Number('') is 0, which would clamp
 * to the minimum instead of taking the fallback.
 */
function inteiroEntre(valor: unknown, minimo: number, maximo: number, senao: number): number {
  const lido = typeof valor === 'number' || (typeof valor === 'string' && valor.trim()) ? Number(valor) : Number.NaN
  return Number.isFinite(lido) ? Math.min(maximo, Math.max(minimo, Math.round(lido))) : senao
}

const ehImagemDoBloco = (valor: unknown): valor is string =>
  typeof valor === 'string' && valor.length <= L.imagem && IMAGEM.test(valor)

type Conteudo<T extends TipoDeBloco> = Omit<BlocoDoTipo<T>, 'id' | 'tipo' | 'se' | 'alinhamento'>

/** O que cada espécie de bloco guarda; nulo, quando o bloco não se aproveita. */
const CONTEUDO: { [T in TipoDeBloco]: (bloco: Solto) => Conteudo<T> | null } = {
  titulo: ({ texto }) => ({ texto: cortar(texto, 300) }),
  texto: ({ texto }) => ({ texto: cortar(texto, L.texto) }),
  clausula: ({ titulo, texto }) => ({ titulo: cortar(titulo, 200), texto: cortar(texto, L.texto) }),
  lista: ({ itens, ordenada }) => ({
    itens: lista(itens, L.itens).map(item => cortar(item, 600)),
    ...(ordenada === true && { ordenada }),
  }),
  quadro: ({ titulo, linhas }) => ({
    ...(cortar(titulo, 120) && { titulo: cortar(titulo, 120) }),
    linhas: soltos(linhas, L.itens).map(({ rotulo, valor }) => ({
      rotulo: cortar(rotulo, 120),
      valor: cortar(valor, 600),
    })),
  }),
  destaque: ({ texto }) => ({ texto: cortar(texto, 4000) }),
  assinaturas: ({ lados }) => ({
    lados: soltos(lados, 8).map(({ nome, detalhe }) => ({
      nome: cortar(nome, 160),
      ...(cortar(detalhe, 160) && { detalhe: cortar(detalhe, 160) }),
    })),
  }),
  imagem: ({ dataUrl, larguraPct }) =>
    ehImagemDoBloco(dataUrl) ? { dataUrl, larguraPct: inteiroEntre(larguraPct, 10, 100, 40) } : null,
  // Zero, negative or unreadable heights become 8 instead of being raised to the minimum; a height
  // of 1 is positive and becomes 2.
  espaco: ({ alturaMm }) => ({ alturaMm: Number(alturaMm) > 0 ? inteiroEntre(alturaMm, 2, 120, 8) : 8 }),
  quebra: () => ({}),
}

const ALINHAVEIS: ReadonlySet<TipoDeBloco> = new Set(['titulo', 'texto', 'imagem'])

function normalizarBlocoDoModelo(valor: unknown): BlocoDoModelo | null {
  if (!ehMapa(valor)) return null
  const bloco = valor
  // The empty string stands for an unknown kind. Being falsy, it stops the lookup in CONTEUDO and
  // the block is dropped.
  const tipo = conhecidoOu<TipoDeBloco | ''>(bloco.tipo, TIPOS_DE_BLOCO as Record<TipoDeBloco | '', unknown>, '')
  const conteudo = tipo && CONTEUDO[tipo](bloco)
  if (!conteudo) return null
  // Lowercased before the test because CONDICAO accepts lowercase only. A text that still fails is
  // left out, and the block itself stays.
  const se = cortar(bloco.se, 60).toLowerCase()
  return {
    id: cortar(bloco.id, 40) || novoId(),
    tipo,
    ...(CONDICAO.test(se) && { se }),
    ...(ALINHAVEIS.has(tipo) && ALINHAMENTOS.has(bloco.alinhamento) && { alinhamento: bloco.alinhamento }),
    ...conteudo,
  } as BlocoDoModelo
}

function normalizarPerguntaDoModelo(valor: unknown): PerguntaDoModelo | null {
  if (!ehMapa(valor)) return null
  const { chave, rotulo, formato: pedido, obrigatorio, ajuda, padrao, opcoes } = valor
  if (typeof chave !== 'string' || !CHAVE_DA_PERGUNTA.test(chave)) return null
  const formato = conhecidoOu<FormatoDaPergunta>(pedido, FORMATOS_DA_PERGUNTA, 'texto')
  // A blank label is made from the key, so 'valor_da_multa' reads 'valor da multa'. Options are
  // trimmed and blanks removed before the limit is applied, which is why the list is first read
  // without one: empty lines take no places.
  return {
    chave,
    rotulo: aparar(rotulo, L.rotulo) || chave.replaceAll('_', ' '),
    formato,
    obrigatorio: obrigatorio === true,
    ...(aparar(ajuda, 120) && { ajuda: aparar(ajuda, 120) }),
    ...(cortar(padrao, 400) && { padrao: cortar(padrao, 400) }),
    ...(formato === 'escolha' && {
      opcoes: lista(opcoes, Number.POSITIVE_INFINITY)
        .map(opcao => aparar(opcao, 120))
        .filter(Boolean)
        .slice(0, L.opcoes),
    }),
  }
}

/**
 * Keeps block order and makes ids unique within the template. The block limit applies to the raw
 * list, so entries that are later dropped have already used a place.
 */
function normalizarBlocos(valores: readonly unknown[]): BlocoDoModelo[] {
  const ids = new Set<string>()
  let imagens = 0
  return valores.slice(0, L.blocos).flatMap(valor => {
    const bloco = normalizarBlocoDoModelo(valor)
    if (!bloco) return []
    // Também a que não entra conta: depois dela, nenhuma outra entra no lugar.
    if (bloco.tipo === 'imagem') imagens += bloco.dataUrl.length
    // With a limit of 100, images of 60, 50 and 10 characters bring the sum to 60, 110 and 120,
    // and only the first one stays.
    if (bloco.tipo === 'imagem' && imagens > L.imagens) return []
    // The first block keeps a repeated id and later ones receive a new one, so no content is lost
    // to a duplicate.
    const id = ids.has(bloco.id) ? novoId() : bloco.id
    ids.add(id)
    return [{ ...bloco, id }]
  })
}

/**
 * The first question with a given key wins. The Map keeps insertion order, so the questions stay
 * in the order in which they were stored.
 */
function normalizarPerguntas(valor: unknown): PerguntaDoModelo[] {
  const porChave = new Map<string, PerguntaDoModelo>()
  for (const item of lista(valor, L.campos)) {
    const pergunta = normalizarPerguntaDoModelo(item)
    if (pergunta && !porChave.has(pergunta.chave)) porChave.set(pergunta.chave, pergunta)
  }
  return [...porChave.values()]
}

/** Um modelo inteiro e válido do que estiver guardado; nulo, quando não há nome ou conteúdo por onde começar. */
export function normalizarModeloDeDocumento(valor: unknown): ModeloDeDocumento | null {
  if (!ehMapa(valor)) return null
  const modelo = valor
  // Trimmed before the cut as well, so leading spaces do not shorten the name as they may shorten
  // the other fields.
  const nome = aparar(typeof modelo.nome === 'string' ? modelo.nome.trim() : '', L.nome)
  if (!nome || !Array.isArray(modelo.blocos)) return null
  const { situacao } = modelo
  return {
    nome,
    descricao: aparar(modelo.descricao, L.descricao),
    tipo: conhecidoOu<TipoDeDocumento>(modelo.tipo, TIPOS_DE_DOCUMENTO, 'outro'),
    setor: SETORES_DO_MODELO.find(setor => setor === modelo.setor) ?? 'Geral',
    titulo: aparar(modelo.titulo, L.titulo) || nome,
    alvo: conhecidoOu<AlvoDoModelo>(modelo.alvo, ALVOS, 'nenhum'),
    blocos: normalizarBlocos(modelo.blocos),
    campos: normalizarPerguntas(modelo.campos),
    empresaId: aparar(modelo.empresaId, 80) || null,
    vias: modelo.vias === 2 ? 2 : 1,
    rodape: cortar(modelo.rodape, L.rodape),
    situacao: situacao === 'publicado' || situacao === 'arquivado' ? situacao : 'rascunho',
    referencia: aparar(modelo.referencia, 60) || null,
  }
}
