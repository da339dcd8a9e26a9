/*
 * Rebuilds the requests configuration from a stored document of unknown shape.
 * normalizarConfigDosPedidos reads it as maps, then deCadaTipo runs configDoTipo and
 * respostasDoTipo over TIPOS_DE_PEDIDO, so a type the document doesn't mention still gets its
 * defaults. decideOTipo later reads the `decidem` list produced here.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { textoLimpo } from '@/cadastro/empresas/textoDeFora'
import type { PapelBase } from '@/sessao/tipos'
import { textoDeVariasLinhas } from './dadosDoPedido'
import { PEDIDOS_POR_TIPO, RESPOSTAS_PADRAO, TIPOS_SEMPRE_LIGADOS } from './especies'
import {
  type ConfigDosPedidosDoPortal,
  type ConfigDoTipoDePedido,
  type RespostaPronta,
  TIPOS_DE_PEDIDO,
  type TipoDePedidoDoPortal,
} from './tipos'

export const MAXIMO_DE_RESPOSTAS_PRONTAS = 10
export const MAXIMO_DE_QUEM_DECIDE = 10

type Mapa = Readonly<Record<string, unknown>>

/**
 * Rounds first, then clamps; anything that isn't a finite number gives the default. For a deadline
 * between 1 and 30, 45 becomes 30, 0 becomes 1, and the string "5" falls back to the type's own.
 */
const numeroEntre = (valor: unknown, menor: number, maior: number, padrao: number): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? Math.min(maior, Math.max(menor, Math.round(valor))) : padrao

const ehIdDePessoa = (valor: unknown): valor is string => typeof valor === 'string' && /^[\w-]{1,128}$/.test(valor)

function configDoTipo(tipo: TipoDePedidoDoPortal, guardada: Mapa): ConfigDoTipoDePedido {
  const { prazoDias, aceitaAnexo } = PEDIDOS_POR_TIPO[tipo]
  // These types ignore the stored `ligado` and `aceitaAnexo`: they stay on and take no files.
  const sempre = TIPOS_SEMPRE_LIGADOS.has(tipo)
  const decidem = Array.isArray(guardada.decidem) ? guardada.decidem.filter(ehIdDePessoa) : []
  // A type is off just when `false` was stored; a missing value leaves it on. Duplicates leave
  // `decidem` before the cut at ten, so a repeated id takes no place.
  return {
    ligado: sempre || guardada.ligado !== false,
    prazoDias: numeroEntre(guardada.prazoDias, 1, 30, prazoDias),
    aceitaAnexo: !sempre && (typeof guardada.aceitaAnexo === 'boolean' ? guardada.aceitaAnexo : aceitaAnexo),
    decidem: [...new Set(decidem)].slice(0, MAXIMO_DE_QUEM_DECIDE),
  }
}

function respostasDoTipo(tipo: TipoDePedidoDoPortal, guardadas: unknown): RespostaPronta[] {
  // No list means the standard answers, in a fresh array. An empty list is kept empty, since the
  // company may want none.
  if (!Array.isArray(guardadas)) return [...(RESPOSTAS_PADRAO[tipo] ?? [])]
  // The cut comes before incomplete answers are dropped, so an eleventh entry doesn't fill the
  // gap. A missing id comes from the stored position: the third entry gets `r3` even when the
  // second is dropped.
  return guardadas.slice(0, MAXIMO_DE_RESPOSTAS_PRONTAS).flatMap((crua, i) => {
    const { id, titulo, texto } = comoMapa(crua)
    const pronta = {
      id: textoLimpo(id, 20) || `r${i + 1}`,
      titulo: textoLimpo(titulo, 60),
      texto: textoDeVariasLinhas(texto, 600),
    }
    return pronta.titulo && pronta.texto ? [pronta] : []
  })
}

const deCadaTipo = <T>(fazer: (tipo: TipoDePedidoDoPortal) => T) =>
  Object.fromEntries(TIPOS_DE_PEDIDO.map(tipo => [tipo, fazer(tipo)])) as Record<TipoDePedidoDoPortal, T>

interface QuemDecide {
  uid: string | null
  role: PapelBase | null
  isSuperAdmin: boolean
}

/** Quando a empresa escolheu quem decide um tipo, só eles e o Administrador o decidem. */
export const decideOTipo = ({ uid, role, isSuperAdmin }: QuemDecide, { decidem }: ConfigDoTipoDePedido): boolean =>
  !decidem.length || role === 'Admin' || isSuperAdmin || (!!uid && decidem.includes(uid))

/** A configuração inteira, seja o que for que o documento guarde. */
export function normalizarConfigDosPedidos(documento: unknown): ConfigDosPedidosDoPortal {
  const guardada = comoMapa(documento)
  const tipos = comoMapa(guardada.tipos)
  const respostas = comoMapa(guardada.respostas)
  return {
    tipos: deCadaTipo(tipo => configDoTipo(tipo, comoMapa(tipos[tipo]))),
    respostas: deCadaTipo(tipo => respostasDoTipo(tipo, respostas[tipo])),
    telefoneUrgente: textoLimpo(guardada.telefoneUrgente, 30),
    diasParaSubir: numeroEntre(guardada.diasParaSubir, 0, 10, 1),
  }
}
