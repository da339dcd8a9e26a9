/*
 * Turns whatever was stored for a badge model into a complete one, with defaults for what is
 * missing or unreadable. A model is read first for its orientation, which decides the default
 * size, and then each of its elements is read in turn. Unknown properties are carried along, while
 * known ones are overwritten with checked values. An element that can't be understood is left out,
 * but a model never is. The ready-made models pass through here too, so their recipes need only
 * state what differs from the defaults.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { ehFonteDoEstudio } from '@/data/fontes/fontesDoEstudio'
import { ehImagemEmDados } from '@/data/papel/html'
import { aparado } from '@/data/texto/basico'
import { noIntervalo } from '@/data/texto/numeros'
import { enderecoDeImagem } from '../../enderecoDeImagem'
import type { ElementoDoCracha, Forma, ModeloDeCracha } from '../tipos'
import { campoDoCatalogo, ehChaveDeCampo } from './catalogoDeCampos'
import { corOuNada, preenchimentoOuNulo } from './cores'

type Cru = Record<string, unknown>

/** As medidas do cartão de identificação comum (ID-1). */
export const TAMANHO_PADRAO = {
  retrato: { larguraMm: 54, alturaMm: 85.6 },
  paisagem: { larguraMm: 85.6, alturaMm: 54 },
} as const

/**
 * Takes the place of any font that ehFonteDoEstudio doesn't recognise.
 */
export const FONTE_DO_SISTEMA = 'sistema'
const COR_DO_TEXTO = '#0f172a'
const COR_DA_FORMA = '#1e3a8a'

/**
 * Typed as unknown[] so that includes accepts a raw stored value, while "satisfies" still checks
 * the names.
 */
const FORMAS: readonly unknown[] = ['retangulo', 'elipse', 'linha', 'onda', 'diagonal'] satisfies Forma[]

/**
 * Zero and false are not empty: they are values someone chose.
 */
const ehVazio = (valor: unknown) => valor === null || valor === undefined || valor === ''

/**
 * Accepts numbers and numeric text. Blank text, null, "abc" and NaN give the default; a readable
 * number outside the limits is handed to noIntervalo instead of being replaced by the default.
 */
function numero(valor: unknown, padrao: number, minimo: number, maximo: number): number {
  // The trim test matters because Number(" ") is 0, which would pass for a real value.
  const lido = typeof valor === 'string' && valor.trim() ? Number(valor) : valor
  return typeof lido === 'number' && Number.isFinite(lido) ? noIntervalo(lido, minimo, maximo) : padrao
}

/**
 * Null is kept as "not chosen", apart from a bad value: an empty rotuloTamanho gives null, "abc"
 * gives 1.6.
 */
const numeroOuNulo = (valor: unknown, padrao: number, minimo: number, maximo: number) =>
  ehVazio(valor) ? null : numero(valor, padrao, minimo, maximo)
const cor = (valor: unknown, padrao: string) => corOuNada(valor) || padrao
const corOuNula = (valor: unknown, padrao: string) => (ehVazio(valor) ? null : cor(valor, padrao))
/**
 * An image held as data passes unchanged; anything else must be accepted by enderecoDeImagem or it
 * becomes null.
 */
const imagem = (valor: unknown): string | null =>
  ehImagemEmDados(valor) ? valor : enderecoDeImagem(aparado(valor)) || null

/**
 * Leaves the key out altogether when it isn't text, while an empty text is kept as written.
 */
const doTexto = (cru: Cru, chave: 'conteudo' | 'rotulo' | 'nome') =>
  typeof cru[chave] === 'string' ? { [chave]: cru[chave] } : {}

/** `lugar` é o da lista guardada: a falta de um vizinho não muda o id dos outros. */
export function normalizarElemento(guardado: unknown, lugar: number): ElementoDoCracha | null {
  if (!ehMapa(guardado)) return null
  // The names pulled out here are checked apart and must not slip back in through "resto": several
  // are added again only under a condition, so a bad stored value would otherwise survive. The old
  // "negrito" isn't kept; it only turns a missing weight into 800 instead of 500.
  const {
    negrito,
    conteudo: _c,
    rotulo: _r,
    nome: _n,
    imagemUrl,
    forma,
    campo: chave,
    maiusculas,
    ajustar,
    ...resto
  } = guardado
  // Anything else, including no type at all, is read as a field.
  const tipo = guardado.tipo === 'forma' || guardado.tipo === 'imagem' ? guardado.tipo : 'campo'
  const campo = ehChaveDeCampo(chave) ? chave : undefined
  // A field element with no known key has nothing to show. Shapes and images don't need one.
  if (tipo === 'campo' && !campo) return null
  const doCatalogo = campo && campoDoCatalogo(campo)
  // A missing type marks an old element, and only then does the catalogue decide the capitals: an
  // old "nome" gets them, a new one without the setting doesn't. The result always has a type and
  // a boolean, so reading it again changes nothing here.
  const antigo = guardado.tipo === undefined
  // "resto" goes first so that the checked values win. A shape without a fill gets COR_DA_FORMA,
  // since null is only left for fields and images.
  return {
    ...resto,
    id: aparado(guardado.id) || `e${lugar}`,
    face: guardado.face === 'verso' ? 'verso' : 'frente',
    tipo,
    ...(campo && { campo }),
    ...(tipo === 'forma' && { forma: FORMAS.includes(forma) ? (forma as Forma) : 'retangulo' }),
    ...(tipo === 'imagem' && { imagemUrl: imagem(imagemUrl) }),
    ...doTexto(guardado, 'conteudo'),
    ...doTexto(guardado, 'rotulo'),
    ...doTexto(guardado, 'nome'),
    x: numero(guardado.x, 10, -200, 300),
    y: numero(guardado.y, 10, -200, 300),
    largura: numero(guardado.largura, 30, 0.2, 400),
    altura: numero(guardado.altura, 8, 0.2, 400),
    rotacao: numero(guardado.rotacao, 0, -360, 360),
    opacidade: numero(guardado.opacidade, 1, 0, 1),
    oculto: guardado.oculto === true,
    travado: guardado.travado === true,
    tamanho: numero(guardado.tamanho, 3.6, 0.5, 40),
    cor: cor(guardado.cor, COR_DO_TEXTO),
    peso: numero(guardado.peso, negrito === true && ehVazio(guardado.peso) ? 800 : 500, 100, 900),
    italico: guardado.italico === true,
    fonte: ehFonteDoEstudio(guardado.fonte) ? guardado.fonte : FONTE_DO_SISTEMA,
    espacamento: numero(guardado.espacamento, 0, -2, 10),
    maiusculas: typeof maiusculas === 'boolean' ? maiusculas : antigo && !!doCatalogo?.emMaiusculas,
    alinhamento:
      guardado.alinhamento === 'centro' || guardado.alinhamento === 'direita' ? guardado.alinhamento : 'esquerda',
    comRotulo: guardado.comRotulo === true,
    rotuloCor: corOuNula(guardado.rotuloCor, '#475569'),
    rotuloTamanho: numeroOuNulo(guardado.rotuloTamanho, 1.6, 0.3, 40),
    rotuloPeso: numeroOuNulo(guardado.rotuloPeso, 700, 100, 900),
    rotuloMaiusculas: typeof guardado.rotuloMaiusculas === 'boolean' ? guardado.rotuloMaiusculas : null,
    variasLinhas: guardado.variasLinhas === true,
    ajustar: typeof ajustar === 'boolean' ? ajustar : !!doCatalogo?.ajustado,
    preenchimento: corOuNula(guardado.preenchimento, COR_DA_FORMA) ?? (tipo === 'forma' ? COR_DA_FORMA : null),
    espessuraBorda: numero(guardado.espessuraBorda, 0, 0, 30),
    corBorda: corOuNula(guardado.corBorda, COR_DO_TEXTO),
    raio: numero(guardado.raio, 0, 0, 100),
    amplitude: numero(guardado.amplitude, 35, 0, 100),
    ondas: numero(guardado.ondas, 1.5, 0.25, 12),
    inverter: guardado.inverter === true,
    contorno: guardado.contorno === true,
    tracejado: guardado.tracejado === true,
  }
}

/** Lê um modelo de qualquer idade, ou estragado: quem desenha não encontra valor que falte. */
export function normalizarModelo(guardado: unknown): ModeloDeCracha {
  // Something that isn't a map still gives a whole model: portrait, 54 by 85.6 mm, with no
  // elements.
  const cru = ehMapa(guardado) ? guardado : {}
  const orientacao = cru.orientacao === 'paisagem' ? 'paisagem' : 'retrato'
  const { larguraMm, alturaMm } = TAMANHO_PADRAO[orientacao]
  // Spreading "cru" first keeps properties not handled here, such as atualizadoEm and
  // origemPronto. The index given to each element is its stored one: after an unreadable first
  // element, a second without an id is still "e1".
  return {
    ...cru,
    id: aparado(cru.id) || 'modelo-sem-id',
    nome: aparado(cru.nome) || 'Modelo sem nome',
    empresaId: typeof cru.empresaId === 'string' ? cru.empresaId : '',
    orientacao,
    larguraMm: numero(cru.larguraMm, larguraMm, 20, 300),
    alturaMm: numero(cru.alturaMm, alturaMm, 20, 300),
    fundoFrente: imagem(cru.fundoFrente),
    fundoVerso: imagem(cru.fundoVerso),
    fundoCorFrente: preenchimentoOuNulo(cru.fundoCorFrente),
    fundoCorVerso: preenchimentoOuNulo(cru.fundoCorVerso),
    paraVigilante: cru.paraVigilante === true,
    padrao: cru.padrao === true,
    campos: (Array.isArray(cru.campos) ? cru.campos : []).flatMap((campo, i) => normalizarElemento(campo, i) ?? []),
  }
}

/**
 * A broken entry becomes a default model instead of disappearing, so the list keeps its length and
 * order.
 */
export const lerModelos = (guardados: unknown): ModeloDeCracha[] =>
  Array.isArray(guardados) ? guardados.map(normalizarModelo) : []
