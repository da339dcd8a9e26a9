import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { DestinoDoAlmoxarifado, DocumentoDoAlmoxarifado } from '../tiposDoMaterial'
import { documentosQueValem } from './documentosQueValem'
import { fichaDeEpi, type LinhaDaFichaDeEpi, marcarTrocasVencidas } from './fichaDeEpi'
import { estaAtrasada, type PosseDoAlmox, posseDoAlmox, type QuemTem } from './posse'

/**
 * Coleção `almox_posses`, do servidor: tudo o que uma pessoa ou um posto recebeu e devolveu, desde sempre. O id é
 * "pessoa_" ou "posto_" e o id de quem tem. Lê-se com `possesDeHoje` e `fichaDeHoje`.
 */
export interface PosseGuardada {
  id: string
  destino: Exclude<DestinoDoAlmoxarifado, { tipo: 'setor' }>
  posses: PosseDoAlmox[]
  /** Só de pessoas; com os uniformes. */
  ficha: LinhaDaFichaDeEpi[]
  ultimaEntrega: Dia | null
  /** Cada devolução abateu só o que estava fora; a que ainda não o diz, o servidor refaz. */
  emOrdem?: true
}

export const idDaPosse = ({ tipo, id }: QuemTem): string => `${tipo}_${id}`

/**
 * Quem devolve ao sair já não tem lotação: o que falta continua a cobrar-se no posto em que trabalhava. Quem recebe sem ter
 * posto, como o pessoal do escritório, já não é do anterior.
 */
function destinoComPosto(documentos: readonly DocumentoDoAlmoxarifado[]): DestinoDoAlmoxarifado | null | undefined {
  const ultimo = documentos.at(-1)?.destino
  if (ultimo?.tipo !== 'pessoa' || ultimo.postoId) return ultimo
  const dela = documentos.flatMap(({ tipo, destino }) => (destino?.tipo === 'pessoa' ? { tipo, destino } : []))
  const ondeEstava = dela.findLast(({ tipo, destino }) => tipo !== 'devolucao' || destino.postoId)?.destino
  if (!ondeEstava?.postoId) return ultimo
  const { postoId, postoNome = '', clienteId = null } = ondeEstava
  return { ...ultimo, postoId, postoNome, clienteId }
}

/** Dos documentos de quem tem; nulo quando todos foram estornados. */
export function montarPosse(
  documentos: readonly DocumentoDoAlmoxarifado[],
  dono: QuemTem,
  hoje: Dia,
): PosseGuardada | null {
  const destino = destinoComPosto(documentosQueValem(documentos))
  if (!destino || destino.tipo === 'setor') return null
  const posses = posseDoAlmox(documentos, hoje)
  return {
    id: idDaPosse(dono),
    destino,
    posses,
    ficha: dono.tipo === 'pessoa' ? fichaDeEpi(documentos, dono.id, hoje, true) : [],
    ultimaEntrega:
      posses
        .map(posse => posse.ultimaEntrega)
        .sort()
        .at(-1) || null,
    emOrdem: true,
  }
}

const comOAtrasoDeHoje = (posse: PosseDoAlmox, hoje: Dia): PosseDoAlmox => {
  const atrasado = estaAtrasada(posse, hoje)
  return atrasado === posse.atrasado ? posse : { ...posse, atrasado }
}

/** O que todos têm hoje, por quem tem e por item: o atraso muda com o dia. */
export const possesDeHoje = (
  guardadas: readonly Pick<PosseGuardada, 'destino' | 'posses'>[],
  hoje: Dia,
): PosseDoAlmox[] =>
  guardadas
    .toSorted((a, b) => compararTexto(a.destino.nome, b.destino.nome))
    .flatMap(({ posses }) => posses.map(posse => comOAtrasoDeHoje(posse, hoje)))

export const fichaDeHoje = (
  { ficha }: Pick<PosseGuardada, 'ficha'>,
  hoje: Dia,
  incluirUniformes = false,
): LinhaDaFichaDeEpi[] =>
  marcarTrocasVencidas(
    ficha.filter(({ categoria }) => incluirUniformes || categoria === 'epi'),
    hoje,
  )
