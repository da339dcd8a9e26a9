/*
 * Holds the rules of an alteration found on a patrol: what may be saved, the shape it is saved in,
 * which point it was near and which lap of the night it belongs to. What the person wrote goes
 * through the validator, which answers with a sentence to show or null; the builder then trims the
 * text and fills the gaps with null, but does not validate again. The functions keep no state and
 * leave their arguments unchanged.
 */
import { paraMs } from '@/data/calendario/fuso'
import { distanciaEmMetros, type Posicao } from '@/data/mapa/posicao'
import type { AlteracaoDaRonda, ExecucaoRonda } from '../tipos'

export const CATEGORIAS_DE_ALTERACAO = [
  'Dano ao patrimônio',
  'Porta ou portão aberto',
  'Iluminação apagada',
  'Pessoa ou veículo suspeito',
  'Vazamento ou alagamento',
  'Queda de árvore ou muro',
  'Alarme disparado',
  'Outro',
] as const

export const MAX_FOTOS_DA_ALTERACAO = 3
/**
 * Counts the characters of the whole data URL, prefix included, not the bytes of the image. The
 * limit itself is refused, so 349,999 is the longest that passes.
 */
export const MAX_TAMANHO_DA_FOTO = 350_000
/** Três fotos do tamanho máximo não caberiam num registro: o telefone comprime até aqui. */
export const TAMANHO_QUE_CABE = 300_000

const MINIMO_DA_DESCRICAO = 5
const MAXIMO_DA_DESCRICAO = 2_000
export const COMECO_DO_JPEG = 'data:image/jpeg;base64,'

export interface AlteracaoEscrita {
  categoria: string
  descricao: string
  fotos: readonly string[]
}

/** A frase do que impede de guardar; nula quando nada impede. */
export function validarAlteracao({ categoria, descricao, fotos }: AlteracaoEscrita): string | null {
  // Measured after trimming, as the text is stored, so spaces at the ends count towards neither
  // limit.
  const letras = descricao.trim().length
  if (!CATEGORIAS_DE_ALTERACAO.some(conhecida => conhecida === categoria)) return 'Escolha o tipo da alteração.'
  if (letras < MINIMO_DA_DESCRICAO) return 'Escreva o que aconteceu (pelo menos 5 letras).'
  if (letras > MAXIMO_DA_DESCRICAO) return 'O texto ficou muito longo — resuma em até 2.000 letras.'
  if (fotos.length > MAX_FOTOS_DA_ALTERACAO) return 'No máximo 3 fotos.'
  if (fotos.some(foto => !foto.startsWith(COMECO_DO_JPEG))) return 'Foto em formato inválido — tire de novo.'
  if (fotos.some(foto => foto.length >= MAX_TAMANHO_DA_FOTO)) return 'Uma das fotos ficou grande demais — tire de novo.'
  return null
}

/**
 * These keys may be absent or undefined on the way in; the builder turns both into null.
 */
type PodeFaltar = 'clienteId' | 'postoId' | 'lat' | 'lng' | 'precisaoM' | 'pontoNome' | 'pontoDistanciaM'
type Campos = Omit<AlteracaoDaRonda, 'id' | PodeFaltar> & { [C in PodeFaltar]?: AlteracaoDaRonda[C] | undefined }

/**
 * The `??` replaces just null and undefined, so a latitude or a distance of 0 survives. The photo
 * list is copied, so later changes to the caller's array do not reach the record.
 */
export const montarAlteracao = (campos: Campos): Omit<AlteracaoDaRonda, 'id'> => ({
  ...campos,
  descricao: campos.descricao.trim(),
  fotos: [...campos.fotos],
  clienteId: campos.clienteId ?? null,
  postoId: campos.postoId ?? null,
  lat: campos.lat ?? null,
  lng: campos.lng ?? null,
  precisaoM: campos.precisaoM ?? null,
  pontoNome: campos.pontoNome ?? null,
  pontoDistanciaM: campos.pontoDistanciaM ?? null,
})

/**
 * Number.isFinite does not convert its argument, so null, undefined, NaN and numeric strings all
 * fail here.
 */
const temLugar = (posicao: Partial<Posicao> | null | undefined): posicao is Posicao =>
  Number.isFinite(posicao?.lat) && Number.isFinite(posicao?.lng)

export function pontoMaisProximo(
  pontos: readonly ({ nome: string } & Posicao)[],
  posicao: Posicao | null | undefined,
): { nome: string; distanciaM: number } | null {
  if (!temLugar(posicao)) return null
  // Sorted by the unrounded distance, so 12.4 m beats 12.6 m; on an exact tie the point listed
  // first wins. With no usable point, `perto` is undefined and the result is null.
  const [perto] = pontos
    .filter(temLugar)
    .map(ponto => ({ nome: ponto.nome, metros: distanciaEmMetros(ponto, posicao) }))
    .sort((a, b) => a.metros - b.metros)
  return perto ? { nome: perto.nome, distanciaM: Math.round(perto.metros) } : null
}

/** A primeira volta da noite é a 1. */
export const numerarVoltas = (execucoes: readonly Pick<ExecucaoRonda, 'id' | 'iniciadaEm'>[]): Map<string, number> =>
  new Map(
    execucoes
      .filter(({ iniciadaEm }) => paraMs(iniciadaEm) !== null)
      .toSorted((a, b) => (a.iniciadaEm < b.iniciadaEm ? -1 : Number(a.iniciadaEm > b.iniciadaEm)))
      .map(({ id }, i) => [id, i + 1]),
  )
