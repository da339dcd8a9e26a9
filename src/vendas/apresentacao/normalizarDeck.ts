/*
 * Rebuilds a stored deck field by field instead of copying it, so unknown fields don't come along.
 * Each part has its own function that takes an unknown value and returns a usable one, a default
 * or null. Null travels upwards: a slide without a valid id or a known layout is dropped, while a
 * bad colour or number costs only that setting. The deck itself is null only when it isn't a map
 * with a list of slides.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { ehFonteDoEstudio } from '@/data/fontes/fontesDoEstudio'
import { campoDeSubstituicao } from '../propostas/campos'
import { normalizarCor } from './cores'
import { ehFormatoDoDeck } from './formatos'
import { normalizarElementoLivre } from './normalizarElemento'
import { normalizarEspaco } from './normalizarEspaco'
import { limitarNumero } from './numeros'
import { ehId, limparTexto, osPrimeiros } from './partesDoRegistro'
import { ehTemaDoDeck, estilosDeTitulo } from './temas'
import type {
  AjustesDoTema,
  DeckDaApresentacao,
  EspacosDoSlide,
  FundoDoSlide,
  MolduraDoDeck,
  RecuoDoConteudo,
  SlideDoDeck,
} from './tipos'

/*
 * Um deck volta de um registro que outra versão, um modelo ou um envio antigo gravou: o que não vale cai ou fica com o
 * valor de sempre, e só o que não tem lista de slides é ilegível.
 */

export const MAX_SLIDES = 60
export const MAX_ELEMENTOS_DO_SLIDE = 40
const MAX_ESPACOS = 30
const MAX_FORMAS_DA_MOLDURA = 12

/**
 * Letters and digits only: a key such as `__proto__` fails on its underscores before it is
 * assigned to an object.
 */
const CHAVE_DO_ESPACO = /^[a-z\d]{1,40}$/i
const PRESET = /^[a-z\d-]{1,40}$/i

function normalizarAjustes(valor: unknown): AjustesDoTema {
  const { prim, acento, fonteTitulo, fonteCorpo, estiloTitulo, raio } = ehMapa(valor) ? valor : {}
  const ajustes: AjustesDoTema = {}
  const corPrincipal = normalizarCor(prim)
  if (corPrincipal) ajustes.prim = corPrincipal
  const corDeAcento = normalizarCor(acento)
  if (corDeAcento) ajustes.acento = corDeAcento
  if (ehFonteDoEstudio(fonteTitulo)) ajustes.fonteTitulo = fonteTitulo
  if (ehFonteDoEstudio(fonteCorpo)) ajustes.fonteCorpo = fonteCorpo
  const estilo = estilosDeTitulo.find(({ id }) => id === estiloTitulo)
  if (estilo) ajustes.estiloTitulo = estilo.id
  // `Number` turns null and "" into 0, which would pass for a chosen radius of zero. Both are
  // refused first, so the theme's own radius stays; a missing value gives NaN and drops out too.
  if (raio !== null && raio !== '' && Number.isFinite(Number(raio))) ajustes.raio = limitarNumero(raio, 0, 40, 0)
  return ajustes
}

/**
 * Whatever is incomplete leaves the switch and ends as the theme's background: a gradient needs
 * both colours, and an image needs a valid id.
 */
export function normalizarFundo(valor: unknown): FundoDoSlide {
  const fundo = ehMapa(valor) ? valor : {}
  switch (fundo.t) {
    case 'marca':
    case 'escuro':
      return { t: fundo.t }
    case 'cor': {
      const cor = normalizarCor(fundo.cor)
      if (cor) return { t: 'cor', cor }
      break
    }
    case 'gradiente': {
      const de = normalizarCor(fundo.de)
      const para = normalizarCor(fundo.para)
      if (de && para) return { t: 'gradiente', de, para, angulo: limitarNumero(fundo.angulo, 0, 360, 135) }
      break
    }
    case 'imagem':
      if (ehId(fundo.id)) return { t: 'imagem', id: fundo.id, escurecer: limitarNumero(fundo.escurecer, 0, 90, 45) }
  }
  return { t: 'tema' }
}

function normalizarRecuo(valor: unknown): RecuoDoConteudo {
  const recuo = ehMapa(valor) ? valor : {}
  // In thousandths of the slide. With at most 450 on each side, two opposite insets take 900 and
  // still leave a tenth for the content.
  const lado = (milesimos: unknown) => limitarNumero(milesimos, 0, 450, 0)
  return { e: lado(recuo.e), d: lado(recuo.d), t: lado(recuo.t), b: lado(recuo.b) }
}

/**
 * Without a list of elements there is no frame to draw. Elements that aren't shapes are removed
 * after the limit is applied, so fewer than twelve may remain.
 */
function normalizarMoldura(valor: unknown): MolduraDoDeck | null {
  if (!ehMapa(valor) || !Array.isArray(valor.livres)) return null
  const { preset } = valor
  return {
    preset: typeof preset === 'string' && PRESET.test(preset) ? preset : 'personalizada',
    livres: osPrimeiros(valor.livres, MAX_FORMAS_DA_MOLDURA, normalizarElementoLivre).filter(
      elemento => elemento.tipo === 'forma',
    ),
    recuo: normalizarRecuo(valor.recuo),
    escala: limitarNumero(valor.escala, 0.5, 2, 1),
    trocarCores: valor.trocarCores === true,
    espelhar: valor.espelhar === true,
  }
}

function normalizarEspacos(valor: unknown): EspacosDoSlide {
  const espacos: EspacosDoSlide = {}
  // The cut comes before the check, so invalid entries also use up the thirty places.
  for (const [chave, guardado] of Object.entries(ehMapa(valor) ? valor : {}).slice(0, MAX_ESPACOS)) {
    const espaco = CHAVE_DO_ESPACO.test(chave) && normalizarEspaco(guardado)
    if (espaco) espacos[chave] = espaco
  }
  return espacos
}

/**
 * The optional fields are set only when they hold something, so an absent one stays absent in the
 * clean slide.
 */
function normalizarSlide(valor: unknown, layouts: ReadonlySet<string>): SlideDoDeck | null {
  if (!ehMapa(valor)) return null
  const { id, layout, variante, secao, soSe, recuo } = valor
  if (!ehId(id) || typeof layout !== 'string' || !layouts.has(layout)) return null
  const slide: SlideDoDeck = {
    id,
    layout,
    variante: typeof variante === 'string' && CHAVE_DO_ESPACO.test(variante) ? variante : '',
    espacos: normalizarEspacos(valor.espacos),
    livres: osPrimeiros(valor.livres, MAX_ELEMENTOS_DO_SLIDE, normalizarElementoLivre),
    fundo: normalizarFundo(valor.fundo),
    oculto: valor.oculto === true,
    notas: limparTexto(valor.notas, 4000),
  }
  // The trim only decides whether there is a section; the text is kept with its spaces.
  const secaoLimpa = limparTexto(secao, 80)
  if (secaoLimpa.trim()) slide.secao = secaoLimpa
  if (typeof soSe === 'string' && campoDeSubstituicao(soSe)) slide.soSe = soSe
  if (valor.semMoldura === true) slide.semMoldura = true
  if (recuo && typeof recuo === 'object') slide.recuo = normalizarRecuo(recuo)
  return slide
}

/** O deck limpo, ou nulo se não se pode ler. `layouts` são os que existem: o slide de outro cai. */
export function normalizarDeck(valor: unknown, layouts: ReadonlySet<string>): DeckDaApresentacao | null {
  if (!ehMapa(valor) || !Array.isArray(valor.slides)) return null
  const { formato, tema, moldura } = valor
  // Logo and number disappear only with an explicit false, so a deck stored without a footer shows
  // both.
  const rodape = ehMapa(valor.rodape) ? valor.rodape : {}
  // The first slide with an id wins and later ones drop out. `add` returns the set, which is
  // truthy, so the filter records and accepts in one expression. The limit comes first: sixty
  // slides with one repeated id end up as 59.
  const vistos = new Set<string>()
  const deck: DeckDaApresentacao = {
    versao: 1,
    formato: ehFormatoDoDeck(formato) ? formato : 'tela',
    tema: ehTemaDoDeck(tema) ? tema : 'corporativo',
    ajustes: normalizarAjustes(valor.ajustes),
    slides: osPrimeiros(valor.slides, MAX_SLIDES, slide => normalizarSlide(slide, layouts)).filter(
      ({ id }) => !vistos.has(id) && vistos.add(id),
    ),
    rodape: {
      logo: rodape.logo !== false,
      numero: rodape.numero !== false,
      texto: limparTexto(rodape.texto, 200),
    },
  }
  // A deck without a frame gets no field, while a stored frame that can't be read becomes null.
  if (moldura) deck.moldura = normalizarMoldura(moldura)
  return deck
}
