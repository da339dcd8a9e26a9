/*
 * Defines the appearance of a clock screen and turns whatever is stored into a complete one.
 * `normalizarAparencia` judges each field by itself and takes the base's value where the stored
 * one doesn't hold, so one bad field doesn't cost the rest of the model. `aparenciaDoAparelho`
 * passes the stored list through it and picks the model of one clock. The Original is at once the
 * default base, the first model in that list and the last resort, so its own values have to be
 * valid.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { ehCorDaMarca } from '@/data/ui/cor'
import { MAIOR_NOME_DE_BOTAO, NOMES_PADRAO_DOS_BOTOES, type NomesDosBotoes } from './nomesDosBotoes'

/** Um modelo da tela do relógio. */
export interface AparenciaDoRelogio {
  /**
   * Once normalised, word characters and hyphens only, at most 40. A clock's `aparenciaId` and the
   * company's `padraoId` are compared with it.
   */
  id: string
  nome: string
  tema: 'escuro' | 'claro'
  corDestaque: string
  fundo: {
    tipo: 'cor' | 'degrade' | 'imagem'
    cor: string
    /**
     * Enters only the gradient, but is kept under the other types, so that going back to the
     * gradient finds it.
     */
    cor2: string
    /**
     * Degrees, from 0 to 360.
     */
    angulo: number
    /**
     * After normalising it is never null while `tipo` is 'imagem'.
     */
    imagemUrl: string | null
    /** Em por cento: o véu sobre a foto, para que o texto se leia. */
    pelicula: number
  }
  logo: { origem: 'nenhum' | 'empresa' | 'proprio'; url: string | null; tamanho: 'p' | 'm' | 'g' }
  hora: { tamanho: 'p' | 'm' | 'g' | 'gg'; fonte: 'padrao' | 'fina' | 'mono'; mostrarData: boolean }
  textos: { titulo: string; dica: string; boasVindas: string; aposBatida: string; botao: string }
  mostrar: { cliente: boolean; posto: boolean; espelho: boolean; conexao: boolean }
  botoes: NomesDosBotoes
  botao: { forma: 'arredondado' | 'pilula' | 'quadrado'; icone: boolean }
}

/** O documento `config/relogio_aparencia`, como foi guardado. */
export interface AparenciasGuardadas {
  /**
   * Both are `unknown` so that nobody uses them unchecked: the list goes through
   * `modelosDaEmpresa`, and the default only counts if it equals the id of a model.
   */
  modelos?: unknown
  padraoId?: unknown
}

export const DOCUMENTO_DAS_APARENCIAS = 'relogio_aparencia'
/**
 * The same limits cut the stored text and set the `maxLength` of the editor's fields, so what
 * could be typed isn't shortened afterwards.
 */
export const MAIOR_TEXTO = { nome: 40, titulo: 60, dica: 80, boasVindas: 160, aposBatida: 160, botao: 30 } as const
/**
 * At this limit 15% of the photo still comes through.
 */
export const MAIOR_PELICULA = 85

/**
 * `aparenciaDoAparelho` can return this very object, not a copy, so a change written into it would
 * reach every clock screen that falls back to it. Edit a copy.
 */
export const APARENCIA_ORIGINAL: AparenciaDoRelogio = {
  id: 'original',
  nome: 'Original',
  tema: 'escuro',
  corDestaque: '#2563eb',
  fundo: { tipo: 'cor', cor: '#0f172a', cor2: '#1e3a8a', angulo: 160, imagemUrl: null, pelicula: 55 },
  logo: { origem: 'empresa', url: null, tamanho: 'm' },
  hora: { tamanho: 'g', fonte: 'padrao', mostrarData: true },
  textos: {
    titulo: 'Relógio de ponto',
    dica: 'Toque no botão e olhe para a câmera.',
    boasVindas: '',
    aposBatida: '',
    botao: 'Bater ponto',
  },
  mostrar: { cliente: true, posto: true, espelho: true, conexao: true },
  botoes: NOMES_PADRAO_DOS_BOTOES,
  botao: { forma: 'arredondado', icone: true },
}

/**
 * Two digits on each side, from 00:00 to 23:59: '24:00' and '7:00' fail.
 */
const HORA = /^(?:[01]\d|2[0-3]):[0-5]\d$/
/** Do próprio site ou da web, sem nada que feche o `url("…")` em que ele entra. */
const ENDERECO = /^(?:https?:\/\/|\/(?!\/))[^\s"\\]{1,2000}$/

/**
 * The editor uses this same test while an hour is being typed, so it doesn't pass on an hour that
 * normalising would throw out.
 */
export const ehHoraDoDia = (valor: unknown): valor is string => typeof valor === 'string' && HORA.test(valor)

/**
 * Returns the entry of the list, not the raw value, and that gives it the type `T` without a cast.
 * The comparison is strict, so 'G' isn't 'g'.
 */
const opcao = <T extends string>(valor: unknown, aceitas: readonly T[], base: T): T =>
  aceitas.find(aceita => aceita === valor) ?? base
const cor = (valor: unknown, base: string) => (ehCorDaMarca(valor) ? valor : base)
const simOuNao = (valor: unknown, base: boolean) => (typeof valor === 'boolean' ? valor : base)
const hora = (valor: unknown, base: string) => (ehHoraDoDia(valor) ? valor : base)
/**
 * Out of range means the base, not the nearest limit. NaN fails both comparisons and takes the
 * base as well.
 */
const ate = (valor: unknown, maximo: number, base: number) =>
  typeof valor === 'number' && valor >= 0 && valor <= maximo ? valor : base
/**
 * An empty text is a valid answer and stays empty; only what isn't a string takes the base. Where
 * a name can't be blank, the caller passes '' as base and adds its own `||`.
 */
const texto = (valor: unknown, maximo: number, base: string) =>
  typeof valor === 'string' ? valor.trim().slice(0, maximo) : base
/**
 * Null is a valid answer, "no image", and stays null, while a missing or malformed address takes
 * the base's.
 */
const endereco = (valor: unknown, base: string | null) =>
  valor === null || (typeof valor === 'string' && ENDERECO.test(valor)) ? valor : base

function normalizarFundo(cru: Record<string, unknown>, base: AparenciaDoRelogio['fundo']): AparenciaDoRelogio['fundo'] {
  // The address is settled first because the type depends on it: 'imagem' with no address becomes
  // 'cor', and the screen keeps a background.
  const imagemUrl = endereco(cru.imagemUrl, base.imagemUrl)
  const tipo = opcao(cru.tipo, ['cor', 'degrade', 'imagem'], base.tipo)
  return {
    tipo: tipo === 'imagem' && !imagemUrl ? 'cor' : tipo,
    cor: cor(cru.cor, base.cor),
    cor2: cor(cru.cor2, base.cor2),
    angulo: ate(cru.angulo, 360, base.angulo),
    imagemUrl,
    pelicula: ate(cru.pelicula, MAIOR_PELICULA, base.pelicula),
  }
}

function normalizarLogo(cru: Record<string, unknown>, base: AparenciaDoRelogio['logo']): AparenciaDoRelogio['logo'] {
  // The same rule as the background's: 'proprio' without an address becomes 'nenhum'.
  const url = endereco(cru.url, base.url)
  const origem = opcao(cru.origem, ['nenhum', 'empresa', 'proprio'], base.origem)
  return {
    origem: origem === 'proprio' && !url ? 'nenhum' : origem,
    url,
    tamanho: opcao(cru.tamanho, ['p', 'm', 'g'], base.tamanho),
  }
}

function normalizarBotoes(cru: Record<string, unknown>, base: NomesDosBotoes): NomesDosBotoes {
  // Text of the wrong type and text of spaces alone both end as '', and `||` then takes the base's
  // name, so ' ' in `entrada` gives the default name.
  const nome = (campo: keyof NomesDosBotoes) => texto(cru[campo], MAIOR_NOME_DE_BOTAO, '') || base[campo]
  return {
    entrada: nome('entrada'),
    saida: nome('saida'),
    modoIntervalo: opcao(cru.modoIntervalo, ['automatico', 'fixo'], base.modoIntervalo),
    saidaDia: nome('saidaDia'),
    voltaDia: nome('voltaDia'),
    saidaNoite: nome('saidaNoite'),
    voltaNoite: nome('voltaNoite'),
    noiteDe: hora(cru.noiteDe, base.noiteDe),
    noiteAte: hora(cru.noiteAte, base.noiteAte),
    saidaFixa: nome('saidaFixa'),
    voltaFixa: nome('voltaFixa'),
  }
}

/** Um modelo inteiro, de qualquer coisa que esteja guardada: o que não vale vem da base. */
export function normalizarAparencia(valor: unknown, base = APARENCIA_ORIGINAL): AparenciaDoRelogio {
  const cru = comoMapa(valor)
  const daHora = comoMapa(cru.hora)
  const textos = comoMapa(cru.textos)
  const mostrar = comoMapa(cru.mostrar)
  const botao = comoMapa(cru.botao)
  // A phrase cleared on purpose stays cleared: `dica` as '' hides the hint. Only the button's text
  // is filled in again below, since that button would be left without words.
  const frase = (campo: keyof typeof base.textos) => texto(textos[campo], MAIOR_TEXTO[campo], base.textos[campo])
  const mostra = (campo: keyof typeof base.mostrar) => simOuNao(mostrar[campo], base.mostrar[campo])
  // Written field by field, not spread from `cru`, so stored keys outside the type don't get
  // through.
  return {
    id: (typeof cru.id === 'string' && cru.id.replace(/[^\w-]/g, '').slice(0, 40)) || base.id,
    nome: texto(cru.nome, MAIOR_TEXTO.nome, '') || base.nome,
    tema: opcao(cru.tema, ['escuro', 'claro'], base.tema),
    corDestaque: cor(cru.corDestaque, base.corDestaque),
    fundo: normalizarFundo(comoMapa(cru.fundo), base.fundo),
    logo: normalizarLogo(comoMapa(cru.logo), base.logo),
    hora: {
      tamanho: opcao(daHora.tamanho, ['p', 'm', 'g', 'gg'], base.hora.tamanho),
      fonte: opcao(daHora.fonte, ['padrao', 'fina', 'mono'], base.hora.fonte),
      mostrarData: simOuNao(daHora.mostrarData, base.hora.mostrarData),
    },
    textos: {
      titulo: frase('titulo'),
      dica: frase('dica'),
      boasVindas: frase('boasVindas'),
      aposBatida: frase('aposBatida'),
      botao: frase('botao') || APARENCIA_ORIGINAL.textos.botao,
    },
    mostrar: {
      cliente: mostra('cliente'),
      posto: mostra('posto'),
      espelho: mostra('espelho'),
      conexao: mostra('conexao'),
    },
    botoes: normalizarBotoes(comoMapa(cru.botoes), base.botoes),
    botao: {
      forma: opcao(botao.forma, ['arredondado', 'pilula', 'quadrado'], base.botao.forma),
      icone: simOuNao(botao.icone, base.botao.icone),
    },
  }
}

/** Os modelos que a empresa fez; o Original não se guarda nem se edita. */
export const modelosDaEmpresa = (guardadas: AparenciasGuardadas | null | undefined): AparenciaDoRelogio[] =>
  (Array.isArray(guardadas?.modelos) ? guardadas.modelos : [])
    .map(modelo => normalizarAparencia(modelo))
    .filter(({ id }) => id !== APARENCIA_ORIGINAL.id)

/** O modelo do próprio relógio; sem ele, o padrão da empresa; sem este, o Original. */
export function aparenciaDoAparelho(
  guardadas: AparenciasGuardadas | null | undefined,
  aparenciaId: string | null | undefined,
): AparenciaDoRelogio {
  // A stored model without a usable id gets 'original' from the base, and `modelosDaEmpresa` drops
  // it, so that id can only find the real Original. If two stored models share an id, the first
  // one wins.
  const modelos = [APARENCIA_ORIGINAL, ...modelosDaEmpresa(guardadas)]
  const achar = (procurado: unknown) => modelos.find(({ id }) => id === procurado)
  // Ids are strings, so a null choice matches nothing and goes on to the default, just as the id
  // of a deleted model does.
  return achar(aparenciaId) ?? achar(guardadas?.padraoId) ?? APARENCIA_ORIGINAL
}
