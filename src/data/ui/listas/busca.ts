import { compararTexto, normalizarTexto, palavras, paraComparar } from '../../texto/basico'

type TextoDoItem = string | null | undefined

const TETO_DOS_LEMBRADOS = 60_000

// Tirar acento e separar palavras de milhares de rótulos a cada tecla é o que faria a lista engasgar.
function lembrar(preparar: (texto: string) => string) {
  const prontos = new Map<string, string>()
  return (texto: TextoDoItem): string => {
    if (!texto) return ''
    let pronto = prontos.get(texto)
    if (pronto === undefined) {
      if (prontos.size >= TETO_DOS_LEMBRADOS) prontos.clear()
      pronto = preparar(texto)
      prontos.set(texto, pronto)
    }
    return pronto
  }
}

const semAcento = lembrar(normalizarTexto)
/** As palavras sem acento, cada uma entre espaços: " maria da silva ". */
const emPalavras = lembrar(texto => ` ${paraComparar(texto)} `)

/** Uma placa, um CPF ou um CNPJ lê-se igual com pontos ou sem eles, também enquanto ainda se digita. */
const semPontos = lembrar(texto => semAcento(texto).replace(/([a-z\d])[./-]+(?=[a-z\d]|$)/g, '$1'))
const temNumero = (texto: string): boolean => /\d/.test(texto)

/** O rótulo quando basta compará-lo letra a letra para dar a mesma ordem de `compararTexto`; "" nos outros. */
const letraALetra = lembrar(texto => (/^[a-z ]*$/.test(semAcento(texto)) ? semAcento(texto) : ''))

interface Procurada {
  inteira: string
  comeco: string
  dentro: string
  soInteira: boolean
}

const aProcurar = (busca: readonly string[], inteiros?: ReadonlySet<string>): Procurada[] =>
  busca.map(palavra => ({
    inteira: ` ${palavra} `,
    comeco: ` ${palavra}`,
    dentro: palavra,
    soInteira: inteiros?.has(palavra) ?? false,
  }))

function notaDaPalavra({ inteira, comeco, dentro, soInteira }: Procurada, rotulo: string, extra: string): number {
  // Quase nenhum item tem a palavra: uma olhada em cada texto resolve a maioria.
  const noRotulo = rotulo.includes(dentro)
  const noExtra = extra.includes(dentro)
  if (noRotulo && rotulo.includes(inteira)) return 12
  if (noRotulo && !soInteira && rotulo.includes(comeco)) return 10
  if (noExtra && extra.includes(inteira)) return 6
  if (soInteira) return 0
  if (noExtra && extra.includes(comeco)) return 5
  return noRotulo ? 3 : Number(noExtra)
}

const PREMIO_POR_COMECAR_IGUAL = 4

function notaDoItem(procuradas: readonly Procurada[], frase: string, rotulo: string, extra: string): number {
  let nota = rotulo.startsWith(frase) ? PREMIO_POR_COMECAR_IGUAL : 0
  for (const procurada of procuradas) {
    const daPalavra = notaDaPalavra(procurada, rotulo, extra)
    if (!daPalavra) return 0
    nota += daPalavra
  }
  return nota
}

/** Quanto o item serve à busca; 0 quando falta alguma das palavras. */
export const notaDaBusca = (
  rotulo: TextoDoItem,
  extra: TextoDoItem,
  busca: readonly string[],
  inteiros?: ReadonlySet<string>,
): number =>
  busca.length === 0
    ? 0
    : notaDoItem(aProcurar(busca, inteiros), ` ${busca.join(' ')}`, emPalavras(rotulo), emPalavras(extra))

export interface OpcoesDaBusca<T> {
  /** Numa lista de milhares, devolva um texto já guardado: montá-lo aqui custa de novo a cada tecla. */
  extraDe?: (item: T) => TextoDoItem
  manterOrdemSemBusca?: boolean
  /** Palavras que só contam inteiras. */
  inteiros?: ReadonlySet<string>
  /** Sem a segunda tentativa, que procura a frase inteira dentro do texto. */
  semContem?: boolean
}

interface Achado<T> {
  item: T
  rotulo: string
  emPalavras: string
  extraEmPalavras: string
  nota: number
}

const candidatosDe = <T>(
  itens: readonly T[],
  rotuloDe: (item: T) => TextoDoItem,
  { extraDe }: OpcoesDaBusca<T>,
): Achado<T>[] =>
  itens.map(item => {
    const rotulo = rotuloDe(item) ?? ''
    return { item, rotulo, emPalavras: emPalavras(rotulo), extraEmPalavras: emPalavras(extraDe?.(item)), nota: 0 }
  })

// Comparar do jeito do idioma é dez vezes mais caro, e uma letra só pode achar a lista inteira.
function ordenarPorRotulo<T>(achados: readonly Achado<T>[]): Achado<T>[] {
  return achados
    .map(achado => ({ achado, chave: letraALetra(achado.rotulo) }))
    .sort((a, b) => {
      if (!a.chave || !b.chave) return compararTexto(a.achado.rotulo, b.achado.rotulo)
      return a.chave < b.chave ? -1 : Number(a.chave > b.chave)
    })
    .map(({ achado }) => achado)
}

/** Por nota e, dentro dela, por nome. */
function doMelhorAoPior<T>(achados: readonly Achado<T>[], teto: number, porNome = ordenarPorRotulo<T>): T[] {
  const porNota = new Map<number, Achado<T>[]>()
  for (const achado of achados) {
    const iguais = porNota.get(achado.nota)
    if (iguais) iguais.push(achado)
    else porNota.set(achado.nota, [achado])
  }
  const itens: T[] = []
  for (const nota of [...porNota.keys()].sort((a, b) => b - a)) {
    if (itens.length >= teto) break
    for (const { item } of porNome(porNota.get(nota)!)) itens.push(item)
  }
  return itens.length > teto ? itens.slice(0, teto) : itens
}

/** Se o trecho está no nome, no extra ou entre um e outro. */
function ondeHa(trecho: string): (nome: string, extra: string) => boolean {
  const [comeco = ''] = trecho.split(' ')
  // Juntar os dois textos é caro, e só importa quando o trecho pode começar no primeiro.
  return (nome, extra) => (nome.includes(comeco) ? `${nome} ${extra}` : extra).includes(trecho)
}

function procurar<T>(
  candidatos: readonly Achado<T>[],
  busca: string,
  { extraDe, inteiros, semContem }: OpcoesDaBusca<T>,
): Achado<T>[] {
  const procuradas = palavras(busca)
  const preparadas = aProcurar(procuradas, inteiros)
  const frase = ` ${procuradas.join(' ')}`
  for (const achado of candidatos)
    achado.nota = notaDoItem(preparadas, frase, achado.emPalavras, achado.extraEmPalavras)

  const achados = candidatos.filter(({ nota }) => nota > 0)
  if (achados.length > 0 || semContem) return achados
  const trecho = normalizarTexto(busca).trim()
  const comoSeEscreveu = ondeHa(trecho)
  const comOuSemPontos = temNumero(trecho) ? ondeHa(semPontos(trecho)) : null
  return candidatos.filter(({ item, rotulo }) => {
    const extra = extraDe?.(item)
    return comoSeEscreveu(semAcento(rotulo), semAcento(extra)) || comOuSemPontos?.(semPontos(rotulo), semPontos(extra))
  })
}

/** Os itens que servem à busca, do melhor ao pior: a mesma regra em toda lista e em todo seletor. */
export function buscarEOrdenar<T>(
  itens: readonly T[],
  busca: string,
  rotuloDe: (item: T) => TextoDoItem,
  opcoes: OpcoesDaBusca<T> = {},
  teto = Number.POSITIVE_INFINITY,
): T[] {
  const candidatos = candidatosDe(itens, rotuloDe, opcoes)
  if (palavras(busca).length > 0) return doMelhorAoPior(procurar(candidatos, busca, opcoes), teto)

  // A lista aparece antes da primeira tecla; preparando os textos agora, ela não espera. Uma busca de ensaio faz o
  // navegador compilar já a conta da nota, que fria custa o dobro.
  const ensaio = aProcurar(['a'])
  for (const { item, rotulo, emPalavras, extraEmPalavras } of candidatos) {
    letraALetra(rotulo)
    semAcento(opcoes.extraDe?.(item))
    notaDoItem(ensaio, ' a', emPalavras, extraEmPalavras)
  }
  return opcoes.manterOrdemSemBusca ? [...itens] : doMelhorAoPior(candidatos, teto)
}

/**
 * O mesmo, para uma lista de milhares que se mostra antes de alguém procurar: ordena-a e ensaia uma busca já aqui, e a
 * primeira tecla não espera por isso.
 */
export function prepararBusca<T>(
  itens: readonly T[],
  rotuloDe: (item: T) => TextoDoItem,
  opcoes: Pick<OpcoesDaBusca<T>, 'extraDe'>,
): (busca: string) => T[] {
  const porNome = ordenarPorRotulo(candidatosDe(itens, rotuloDe, opcoes))
  const buscar = (busca: string) =>
    palavras(busca).length > 0
      ? doMelhorAoPior(procurar(porNome, busca, opcoes), Number.POSITIVE_INFINITY, emOrdem => [...emOrdem])
      : [...itens]
  buscar('a')
  for (const item of itens) semAcento(opcoes.extraDe?.(item))
  return buscar
}

/** As primeiras da busca; sem nada digitado não há o que sugerir. */
export function sugestoesDaBusca<T>(
  itens: readonly T[],
  busca: string,
  rotuloDe: (item: T) => TextoDoItem,
  teto: number,
  { extraDe }: Pick<OpcoesDaBusca<T>, 'extraDe'> = {},
): T[] {
  const semBusca = palavras(busca).length === 0
  const melhores = buscarEOrdenar(itens, busca, rotuloDe, { extraDe, manterOrdemSemBusca: semBusca }, teto)
  return semBusca ? [] : melhores
}

/** Verdadeiro quando cada pedaço da busca aparece em algum lugar dos campos; o que tem números, com pontos ou sem eles. */
export function textoCasa(busca: string, ...campos: unknown[]): boolean {
  const pedacos = normalizarTexto(busca).split(' ').filter(Boolean)
  if (pedacos.length === 0) return true
  const texto = campos.filter(campo => campo !== null && campo !== undefined && campo !== '').join(' ')
  return pedacos.every(
    pedaco => semAcento(texto).includes(pedaco) || (temNumero(pedaco) && semPontos(texto).includes(semPontos(pedaco))),
  )
}
