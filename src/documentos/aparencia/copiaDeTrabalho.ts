import { type DesenhoDoLayout, normalizarLayout } from '@/data/papel/desenho'
import { LAYOUT_GERAL, origemDoLayout } from '@/data/papel/layouts'
import { type TipoDePapel, tiposDePapel } from '@/data/papel/tiposDePapel'
import { textoCanonico } from '@/data/texto/textoCanonico'
import type { CopiaDeTrabalho, LayoutGuardado, ModoDoLayout } from './tipos'

export const NOMES_DOS_MODOS: Record<ModoDoLayout, string> = {
  proprio: 'Layout próprio',
  sistema: 'Padrão do sistema',
  geral: 'Seguir o tema geral',
}

export const ehModo = (valor: unknown): valor is ModoDoLayout =>
  typeof valor === 'string' && Object.hasOwn(NOMES_DOS_MODOS, valor)

/** O que está guardado, pronto para editar. Um registro estragado vale como nenhum: é assim que o papel o trata. */
export function copiaGuardada(papel: string, registro: LayoutGuardado | undefined): CopiaDeTrabalho {
  const layout = registro ? normalizarLayout(registro.layout) : null
  if (registro?.modo === 'sistema') return { modo: 'sistema', layout }
  if (layout) return { modo: 'proprio', layout }
  return { modo: papel === LAYOUT_GERAL ? 'sistema' : 'geral', layout: null }
}

/** Duas cópias com a mesma chave saem iguais no papel. O tema geral guarda o desenho mesmo desligado. */
export function chaveDaCopia(papel: string, { modo, layout }: CopiaDeTrabalho): string {
  const conta = modo === 'proprio' || papel === LAYOUT_GERAL
  return textoCanonico([modo, conta ? normalizarLayout(layout) : null])
}

/** Os papéis que mudam quando o tema geral muda. */
export const papeisQueSeguemOTema = (): TipoDePapel[] =>
  tiposDePapel.filter(({ id }) => ['geral', 'padrao'].includes(origemDoLayout(id)))

/** Quanto pesam as imagens que a empresa pôs no desenho, sem a que vai ser trocada. */
export const pesoDasImagens = ({ topo, rodape }: DesenhoDoLayout, semEste?: string): number =>
  [...topo.elementos, ...(rodape?.elementos ?? [])].reduce(
    (soma, elemento) => soma + (elemento.tipo === 'imagem' && elemento.id !== semEste ? elemento.src.length : 0),
    0,
  )
