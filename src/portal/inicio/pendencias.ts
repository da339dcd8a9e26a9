/*
 * Turns what the portal could read about a person into one ordered to-do list. Each source is
 * filtered down to what still needs an action and mapped to the same item shape, and the position
 * of its block in the returned array is its place on the screen. Requests also act as a filter: a
 * paper already sent to the company is not asked for again. A source that is null simply adds no
 * items.
 */
import type { Dia } from '@/data/calendario/dias'
import { competenciaPorExtenso, diaBr } from '@/data/calendario/textos'
import type { ValidadeNoPortal } from '../dados/servidor/meusDados'
import type { DocumentoParaAssinar, PapelDoCadastro } from '../documentos/servidor/documentos'
import type { MaterialComigo } from '../materiais/materiaisDaPessoa'
import type { PendenciaDoPortal } from '../moldura/destinoDaPendencia'
import type { ItemPublicado } from '../moldura/itemPublicado'
import { nomeDoTipo } from '../pedidos/especies'
import { pedidoComOPapel } from '../pedidos/papelNoPedido'
import type { PedidoDoPortal } from '../pedidos/tipos'
import type { DiaDoPonto } from '../ponto/pontoDoMes'

export interface ItemParaFazer extends PendenciaDoPortal {
  /**
   * A prefix for the source plus the record's own key, so one material can have both a `trocar:`
   * and a `conferir:` item without a clash.
   */
  id: string
  porque: string
  prazo: Dia | null
  acao: { rotulo: string; link?: string }
}

/** O que se conseguiu ler; nulo o que não abriu. */
export interface FontesDasPendencias {
  pedidos: readonly PedidoDoPortal[] | null
  paraAssinar: readonly DocumentoParaAssinar[] | null
  publicados: readonly ItemPublicado[] | null
  materiais: readonly MaterialComigo[] | null
  /**
   * Here `papel` is the short key, such as `cnv`, and `oQue` the readable name. In `papeis` it is
   * the other way round: `tipo` is the key and `papel` the name. Matching across the two lists
   * must go key to key.
   */
  validades: readonly (ValidadeNoPortal & { papel: string })[]
  papeis: readonly (PapelDoCadastro & { tipo: string })[] | null
  diasParaOlhar: readonly DiaDoPonto[] | null
}

/**
 * Prefixes for the item's `tipo`; a key not listed falls back to `DOC`. An expired `cnv` becomes
 * `CNV-VENCIDO`, and an absent `identidade` becomes `DOC-FALTA`.
 */
const CODIGO_DA_VALIDADE: Readonly<Record<string, string>> = { cnv: 'CNV', reciclagem: 'RECIC', aso: 'ASO' }
const CODIGO_DO_PAPEL: Readonly<Record<string, string>> = { residencia: 'END', 'vale-transporte': 'VT' }

/**
 * `prazo: null` comes before the spread so an item may override it; `destino` comes after, so it
 * is fixed.
 */
const pedir = (item: Omit<ItemParaFazer, 'destino' | 'prazo'> & { prazo?: Dia | null }): ItemParaFazer => ({
  prazo: null,
  ...item,
  destino: 'pedir',
})

/** O mais novo de cada espécie: quem nunca respondeu não abre o portal com um ano de papéis para ler. */
function doDocumento(publicados: readonly ItemPublicado[], tipo: ItemPublicado['tipo']): ItemParaFazer[] {
  // `find` takes the first match, so the list must arrive newest first.
  const novo = publicados.find(item => item.tipo === tipo)
  // Only that first item is looked at. If it asks for no answer, nothing is returned, even when an
  // older one still does.
  if (!novo?.pedeResposta) return []
  const mes = novo.competencia ? ` de ${competenciaPorExtenso(novo.competencia).split(' ')[0]}` : ''
  const ehEspelho = tipo === 'espelho'
  return [
    {
      id: `documento:${novo.id}`,
      tipo: ehEspelho ? 'ESPELHO' : 'CONTRACHEQUE',
      titulo: ehEspelho ? `Conferir o seu ponto${mes}` : `Ver o seu contracheque${mes}`,
      porque: ehEspelho ? 'O pagamento sai por ele. Se algo não bate, diga agora.' : 'Diga que recebeu.',
      prazo: null,
      destino: 'documentos',
      documentoId: novo.id,
      acao: { rotulo: ehEspelho ? 'Conferir e responder' : 'Abrir o contracheque' },
    },
  ]
}

/** Na ordem em que se fazem: primeiro o que trava a própria pessoa. */
export function pendenciasDaPessoa(fontes: FontesDasPendencias): ItemParaFazer[] {
  const { pedidos, paraAssinar, publicados, materiais, validades, papeis, diasParaOlhar } = fontes
  // Kept unfiltered by requests because `comValidade` is built from it. If the papers already sent
  // were removed here, the same paper could come back further down as `falta`.
  const vencendo = validades.filter(({ situacao }) => situacao === 'vence' || situacao === 'vencida')
  const comValidade = new Set(vencendo.map(({ papel }) => papel))
  // Matches by readable name, so it takes `oQue` or `papel`, not the short key. When the requests
  // could not be read, nothing counts as sent and the to-do stays.
  const estaComAEmpresa = (papel: string) => !!pedidoComOPapel(papel, pedidos ?? [])
  // Set only when there is exactly one day; it picks both the singular title and the day that the
  // request opens with.
  const unicoDia = diasParaOlhar?.length === 1 ? diasParaOlhar[0]!.dia : undefined
  // Order is the contract here: returned requests, signatures, the `espelho`, missed punches,
  // expiries, absent papers, exchanges, one material to confirm, and the `contracheque` last.
  // `slice(0, 1)` shows a single material to confirm even if five are waiting; the next appears
  // once that one is no longer `a_conferir`.
  return [
    ...(pedidos ?? [])
      .filter(({ estado }) => estado === 'devolvido')
      .map(({ id, tipo }) => ({
        id: `pedido:${id}`,
        tipo: 'PEDIDO-DEVOLVIDO',
        titulo: `Responder sobre o seu pedido: ${nomeDoTipo(tipo).toLowerCase()}`,
        porque: 'A empresa espera por você para continuar.',
        prazo: null,
        destino: 'pedidos',
        documentoId: id,
        acao: { rotulo: 'Responder' },
      })),
    ...(paraAssinar ?? [])
      .filter(({ situacao }) => situacao === 'a_assinar')
      .map(({ id, titulo, prazo }) => ({
        id: `assinar:${id}`,
        tipo: 'ASSINAR',
        titulo: `Assinar: ${titulo}`,
        porque: 'Abrir não assina: você decide no final.',
        prazo,
        destino: 'documentos',
        documentoId: id,
        acao: { rotulo: 'Ver o documento' },
      })),
    ...doDocumento(publicados ?? [], 'espelho'),
    ...(diasParaOlhar?.length
      ? [
          pedir({
            id: 'ponto',
            tipo: 'PONTO-FALTA',
            dia: unicoDia,
            titulo: unicoDia
              ? `Faltou uma batida em ${diaBr(unicoDia)}`
              : `Faltaram batidas em ${diasParaOlhar.length} dias`,
            porque: 'Conte o que houve antes de o mês fechar.',
            acao: { rotulo: 'Contar o que houve' },
          }),
        ]
      : []),
    ...vencendo
      .filter(({ oQue }) => !estaComAEmpresa(oQue))
      .map(({ papel, oQue, validade, situacao }) =>
        pedir({
          id: `validade:${papel}`,
          tipo: `${CODIGO_DA_VALIDADE[papel] ?? 'DOC'}-${situacao === 'vencida' ? 'VENCIDO' : 'VENCE'}`,
          titulo: oQue,
          porque: situacao === 'vencida' ? 'Passou da validade. Mande o novo.' : 'Está perto de vencer. Mande o novo.',
          prazo: validade,
          acao: { rotulo: 'Mandar o novo' },
        }),
      ),
    ...(papeis ?? [])
      .filter(({ situacao, tipo, papel }) => situacao === 'falta' && !comValidade.has(tipo) && !estaComAEmpresa(papel))
      .map(({ tipo, papel, porque }) =>
        pedir({
          id: `papel:${tipo}`,
          tipo: `${CODIGO_DO_PAPEL[tipo] ?? 'DOC'}-FALTA`,
          titulo: papel,
          porque,
          acao: { rotulo: 'Mandar uma foto' },
        }),
      ),
    ...(materiais ?? [])
      .filter(({ situacaoDaTroca, pedido }) => situacaoDaTroca === 'vencida' && !pedido)
      .map(({ id, nome, trocaEm }) =>
        pedir({
          id: `trocar:${id}`,
          tipo: 'EPI-TROCAR',
          titulo: `Trocar: ${nome}`,
          porque: 'Já passou do tempo de uso.',
          prazo: trocaEm,
          acao: { rotulo: 'Pedir a troca' },
        }),
      ),
    ...(materiais ?? [])
      .filter(({ conferencia }) => conferencia === 'a_conferir')
      .slice(0, 1)
      .map(({ id, nome }) => ({
        id: `conferir:${id}`,
        tipo: 'MATERIAL-CONFERIR',
        titulo: `Conferir: ${nome}`,
        porque: 'Está registrado com você. Diga se confere.',
        prazo: null,
        destino: 'materiais',
        documentoId: id,
        acao: { rotulo: 'Conferir' },
      })),
    ...doDocumento(publicados ?? [], 'contracheque'),
  ]
}
