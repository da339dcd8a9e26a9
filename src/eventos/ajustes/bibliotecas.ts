import { modelosDeEmail, type TextosDoEmail, type TipoDeEmailDoEvento } from '../textos/modelosDeEmail'
import type { TextosDaNoite } from './textosDaNoite'

export interface ModeloDeEmailDoEvento extends TextosDoEmail {
  id: string
  nome: string
  tipo: TipoDeEmailDoEvento
  criadoEm?: string
  /** O de fábrica, que ninguém muda. */
  fixo?: true
}

export interface ModeloDeTextosDoRelatorio {
  id: string
  nome: string
  textos: TextosDaNoite
  criadoEm: string
}

/** `config/eventos_modelos`: o que a empresa escreveu e guardou para usar outra vez. */
export interface BibliotecasDosEventos {
  emails?: ModeloDeEmailDoEvento[]
  /** O modelo em uso de cada carta; sem ele, o de fábrica. */
  emailEmUso?: Partial<Record<TipoDeEmailDoEvento, string>>
  textosDoRelatorio?: ModeloDeTextosDoRelatorio[]
}

export const idDeModelo = (letra: 'e' | 'm', agora = Date.now()): string => letra + agora.toString(36)

export const deFabrica = (tipo: TipoDeEmailDoEvento): ModeloDeEmailDoEvento => ({
  id: 'fabrica',
  nome: 'Modelo 1',
  tipo,
  fixo: true,
  ...modelosDeEmail[tipo],
})

export const modelosDoTipo = (
  bibliotecas: BibliotecasDosEventos,
  tipo: TipoDeEmailDoEvento,
): ModeloDeEmailDoEvento[] => [deFabrica(tipo), ...(bibliotecas.emails ?? []).filter(m => m.tipo === tipo)]

/** O texto com que a carta deste tipo sai agora. */
export function emailEmUso(
  bibliotecas: BibliotecasDosEventos | null | undefined,
  tipo: TipoDeEmailDoEvento,
): ModeloDeEmailDoEvento {
  const id = bibliotecas?.emailEmUso?.[tipo]
  return bibliotecas?.emails?.find(m => m.id === id && m.tipo === tipo) ?? deFabrica(tipo)
}

export const nomeJaUsado = (itens: readonly { id: string; nome: string }[], nome: string, menos?: string): boolean =>
  itens.some(i => i.id !== menos && i.nome.trim().toLowerCase() === nome.trim().toLowerCase())
