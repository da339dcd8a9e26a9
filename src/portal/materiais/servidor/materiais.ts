/*
 * Serves the materials part of the portal for the person asking. The person's requests are read
 * first, because the materials need them, while the warehouse documents for the history load
 * alongside. All the rules on what to show live in materiaisDaPessoa; this code fetches, filters
 * by person and cuts the history.
 */
import { idDaPosse, type PosseGuardada } from '@/almoxarifado/saldos/posseGuardada'
import type { Ativo } from '@/almoxarifado/tipos'
import type { DocumentoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { ehBemDaPessoa } from '@/cadastro/saida/bensEmPosse'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'
import { pedidosDaPessoa } from '../../pedidos/servidor/pedidosDaPessoa'
import type { PedidoDoPortal } from '../../pedidos/tipos'
import {
  historicoDosMateriais,
  type MaterialComigo,
  materiaisDaPessoa,
  type PassoDoMaterial,
} from '../materiaisDaPessoa'

export interface MateriaisNoPortal {
  comigo: MaterialComigo[]
  historico: PassoDoMaterial[]
  haMaisNoHistorico: boolean
}

const MAXIMO_NO_HISTORICO = 60

/**
 * The requests come in as an argument, so a caller that already has them does not read them twice.
 */
export async function lerMateriais(
  { contexto, ambiente, ficha, hoje }: QuemPedeNoPortal,
  pedidos: readonly PedidoDoPortal[],
): Promise<MaterialComigo[]> {
  const { banco } = contexto
  const raiz = `orgs/${ambiente}`
  const [posse, bens] = await Promise.all([
    banco.ler<PosseGuardada>(`${raiz}/almox_posses/${idDaPosse({ tipo: 'pessoa', id: ficha.id })}`),
    banco.buscar<Ativo>(`${raiz}/ativos`, { filtros: [['posseId', '==', ficha.id]] }),
  ])
  // The query brings assets by holder id alone, and ehBemDaPessoa then drops those that do not
  // count as the person's.
  return materiaisDaPessoa({ posse, bens: bens.filter(ehBemDaPessoa), pedidos, hoje })
}

export const parteDosMateriais: ParteDoPortal<MateriaisNoPortal> = async quem => {
  const { contexto, ambiente, ficha } = quem
  // If either branch fails the whole part rejects, so a broken read never looks like an empty
  // list.
  const [comigo, documentos] = await Promise.all([
    pedidosDaPessoa(quem).then(({ pedidos }) => lerMateriais(quem, pedidos)),
    contexto.banco.buscar<DocumentoDoAlmoxarifado>(`orgs/${ambiente}/almox_documentos`, {
      filtros: [['destino.funcionarioId', '==', ficha.id]],
    }),
  ])
  // The cut comes after the steps are built, so it counts document lines and not documents: 61
  // steps give 60 and a true flag.
  const historico = historicoDosMateriais(documentos)
  return {
    ok: true,
    dados: {
      comigo,
      historico: historico.slice(0, MAXIMO_NO_HISTORICO),
      haMaisNoHistorico: historico.length > MAXIMO_NO_HISTORICO,
    },
  }
}
