/*
 * Turns warehouse and asset records into what the portal shows a person: the materials they hold
 * and the steps that led there. Each material gets an id derived from its record, and that id is
 * the only link to the portal requests, which supply the open request's word and the person's
 * latest check. Warehouse holdings also take category, CA and exchange date from the matching
 * delivery in the ficha, while assets have no such data. Nothing here reads or writes storage; the
 * caller brings the records and the current day.
 */
import { diaEmQueFoi, documentosQueValem } from '@/almoxarifado/saldos/documentosQueValem'
import { fichaDeHoje, type PosseGuardada, possesDeHoje } from '@/almoxarifado/saldos/posseGuardada'
import { rotuloDoMotivo } from '@/almoxarifado/saldos/vocabulario'
import type { Ativo } from '@/almoxarifado/tipos'
import type { DocumentoDoAlmoxarifado, LinhaDoDocumento } from '@/almoxarifado/tiposDoMaterial'
import { ficaComAlguem } from '@/cadastro/saida/bensEmPosse'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, lerDataIso } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { ESTADOS_NO_PORTAL } from '../pedidos/fila'
import type { PedidoDoPortal } from '../pedidos/tipos'

export type OrigemDoMaterial = 'uniforme' | 'epi' | 'equipamento' | 'outros'

/**
 * Null means there is nothing to show for that field. situacaoDaTroca 'vence' always comes with a
 * trocaEm, and the screen relies on it.
 */
export interface MaterialComigo {
  id: string
  nome: string
  quantidade: number
  tamanho: string | null
  /** O número da plaqueta ou de série. */
  identificacao: string | null
  entregueEm: Dia | null
  origem: OrigemDoMaterial
  ca: string | null
  /** A palavra do pedido em aberto sobre ele. */
  pedido: string | null
  conferencia: 'a_conferir' | 'nao_confere' | null
  devolverAte: Dia | null
  situacaoDaTroca: 'vence' | 'vencida' | null
  trocaEm: Dia | null
}

export type EventoDoMaterial = 'entrega' | 'devolucao'

export interface PassoDoMaterial {
  id: string
  nome: string
  quantidade: number
  oQue: EventoDoMaterial
  motivo: string | null
  quando: Dia
}

const DIAS_ANTES_DA_TROCA = 30

/**
 * Each character that is not an unaccented letter, digit, underscore or hyphen becomes a hyphen,
 * so size '38/40' turns into '38-40' and no slash reaches the route.
 */
const paraId = (texto: string) => texto.replace(/[^\w-]/g, '-')

/**
 * Item 'bota' in size '38/40' gives 'almox_bota_38-40', and without a size just 'almox_bota'.
 * Saved requests hold this text, so changing the format cuts them off from their materials.
 */
export const idDoMaterial = ({ itemId, tamanho }: Pick<LinhaDoDocumento, 'itemId' | 'tamanho'>): string =>
  ['almox', paraId(itemId), ...(tamanho ? [paraId(tamanho)] : [])].join('_')

/**
 * The prefix keeps an asset from sharing an id with a warehouse item in the merged list.
 */
const idDoBem = ({ id }: Pick<Ativo, 'id'>): string => `bem_${paraId(id)}`

export interface RegistrosDosMateriais {
  posse: PosseGuardada | null
  bens: readonly Ativo[]
  pedidos: readonly PedidoDoPortal[]
  hoje: Dia
}

/** O que está registrado com a pessoa: do almoxarifado e do patrimônio. O que se gasta não se cobra de volta. */
export function materiaisDaPessoa({ posse, bens, pedidos, hoje }: RegistrosDosMateriais): MaterialComigo[] {
  const ficha = posse ? fichaDeHoje(posse, hoje, true) : []
  const sobre = (id: string) => pedidos.filter(({ dados }) => dados.material === id)
  const emAberto = (id: string) => {
    // Checks are left out because they have their own field; otherwise an open check would take
    // the place of the request's word on the badge.
    const aberto = sobre(id).find(({ aberto, tipo }) => aberto && tipo !== 'conferencia_material')
    return aberto ? ESTADOS_NO_PORTAL[aberto.estado] : null
  }
  /** O que a pessoa disse por último, desde que o recebeu. */
  const conferencia = (id: string, desde: Dia | null) =>
    sobre(id)
      .filter(({ tipo, criadoEm }) => tipo === 'conferencia_material' && diaNoFuso(criadoEm) >= (desde ?? ''))
      .sort((a, b) => (a.criadoEm < b.criadoEm ? 1 : -1))[0]?.dados.confere

  const doAlmoxarifado = possesDeHoje(posse ? [posse] : [], hoje)
    .filter(ficaComAlguem)
    .map((dele): MaterialComigo => {
      const id = idDoMaterial(dele)
      // The last matching delivery wins, and size is part of the match, so a new pair in another
      // size does not lend its dates to this one.
      const entrega = ficha.findLast(({ itemId, tamanho }) => itemId === dele.itemId && tamanho === dele.tamanho)
      const trocaEm = entrega?.proximaTroca ?? null
      // Only answers from the delivery day onwards count. With a delivery on 2026-03-10, an answer
      // from the 9th is ignored and one from the 10th holds, so a new delivery asks for a new
      // check.
      const dito = conferencia(id, dele.ultimaEntrega)
      const assinou = !!entrega?.assinadoPeloDestinatario || !!entrega?.rostoEm
      // A 'nao' beats even a signed delivery; any other answer, a signature or a rostoEm settles
      // the check. An exchange is announced from today to 30 days ahead, both included: on
      // 2026-03-10, up to 2026-04-09.
      return {
        id,
        nome: dele.itemNome || 'Material',
        quantidade: dele.comEle,
        tamanho: dele.tamanho,
        identificacao: null,
        entregueEm: dele.ultimaEntrega || null,
        origem: entrega?.categoria ?? (dele.natureza === 'emprestimo' ? 'equipamento' : 'outros'),
        ca: entrega?.ca ?? null,
        pedido: emAberto(id),
        conferencia: dito === 'nao' ? 'nao_confere' : dito || assinou ? null : 'a_conferir',
        devolverAte: dele.devolverAte,
        situacaoDaTroca: entrega?.trocaVencida
          ? 'vencida'
          : trocaEm && trocaEm >= hoje && trocaEm <= somarDias(hoje, DIAS_ANTES_DA_TROCA)
            ? 'vence'
            : null,
        trocaEm,
      }
    })
  // Assets follow the same rule for the check, with the signed term in place of the delivery's
  // signature and movidoEm as the starting day.
  const doPatrimonio = bens.map((bem): MaterialComigo => {
    const id = idDoBem(bem)
    const entregueEm = lerDataIso(bem.movidoEm)
    const dito = conferencia(id, entregueEm)
    return {
      id,
      nome: [bem.categoria, bem.marca, bem.modelo].filter(Boolean).join(' ') || 'Equipamento',
      quantidade: 1,
      tamanho: null,
      identificacao: bem.patrimonio || bem.serie || null,
      entregueEm,
      origem: 'equipamento',
      ca: null,
      pedido: emAberto(id),
      conferencia: dito === 'nao' ? 'nao_confere' : dito || bem.termoAssinado ? null : 'a_conferir',
      devolverAte: null,
      situacaoDaTroca: null,
      trocaEm: null,
    }
  })
  return [...doAlmoxarifado, ...doPatrimonio].sort((a, b) => compararTexto(a.nome, b.nome))
}

/**
 * Document types without an entry here produce no step in the history.
 */
const OQUE: Partial<Record<DocumentoDoAlmoxarifado['tipo'], EventoDoMaterial>> = {
  saida: 'entrega',
  devolucao: 'devolucao',
}

/** Do mais novo ao mais antigo. */
export const historicoDosMateriais = (documentos: readonly DocumentoDoAlmoxarifado[]): PassoDoMaterial[] =>
  documentosQueValem(documentos)
    .toReversed()
    .flatMap(documento => {
      const oQue = OQUE[documento.tipo]
      // Each line of a document becomes its own step, so the index completes the id: the first
      // line of document 'd1' is 'd1_0'.
      return oQue
        ? documento.linhas.map((linha, i) => ({
            id: `${documento.id}_${i}`,
            nome: [linha.nome || 'Material', linha.tamanho].filter(Boolean).join(', tamanho '),
            quantidade: linha.quantidade,
            oQue,
            motivo: rotuloDoMotivo(documento.tipo, documento.motivo) || null,
            quando: diaEmQueFoi(documento),
          }))
        : []
    })
