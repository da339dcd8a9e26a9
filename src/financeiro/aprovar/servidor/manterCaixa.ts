/*
 * Keeps one entry in the box for each request that waits, with the people who can decide it now.
 * `acertar` is the core: it compares the waiting records with the stored entries, writes the
 * differences and deletes the leftovers. `acompanharPedido` feeds it a single record after a
 * change, noting first in the history how the wait ended; `refazerCaixa` and `reverOsQueEsperam`
 * feed it a whole source. An entry is derived data and can be rebuilt, except for `desde`, which
 * is carried over.
 */
import { iguais } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Disparo } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import type { Ator } from '@/sessao/permissoes/ator'
import { idNaCaixa, type PedidoNaCaixa } from '../caixa/caixa'
import { novaDecisao } from '../historico/novaDecisao'
import type { Desfecho } from '../historico/tipos'
import { type Equipe, lerEquipe } from './equipe'
import { alcanca, descreverPedido, type Fonte, type Juiz, type Registro } from './fonte'
import { FONTES } from './fontes'

/** O substituto toma o lugar do ausente, salvo no pedido que ele mesmo não pode decidir. */
function quemDecide(fonte: Fonte, registro: Registro, juiz: Juiz<Registro>, { pessoas, substitutos }: Equipe) {
  const ve = (pessoa: Ator) => alcanca(pessoa, fonte.colecao, registro)
  const candidatos = [...pessoas.values()].filter(ve)
  const comAlcada = candidatos
    .filter(pessoa => juiz.aceita(registro, pessoa))
    .map(pessoa => {
      const substituto = substitutos.get(pessoa.uid)
      // The substitute must also see this record and be accepted in the absent person's place;
      // otherwise the absent person stays, so the request does not lose its approver.
      return substituto && ve(substituto) && juiz.aceita(registro, substituto, pessoa) ? substituto : pessoa
    })
  // When nobody has the authority, the admins who can see the record get it, and `semAprovador`
  // marks the case. The list may still be empty.
  const aprovadores = comAlcada.length ? comAlcada : candidatos.filter(({ role }) => role === 'Admin')
  // One person may come in twice, by their own right and as a substitute: [C, C] becomes [C].
  // Sorting keeps the order of reading from looking like a change and causing a write.
  return { semAprovador: !comAlcada.length, aprovadores: [...new Set(aprovadores.map(({ uid }) => uid))].sort() }
}

interface Acerto {
  registros: readonly Registro[]
  guardados: readonly PedidoNaCaixa[]
  /** Quando o pedido entrou na fila; sem isto, vale o que o registro diz. */
  entrouEm?: string
}

/** Deixa na caixa só os registros que esperam, e só grava o que ficou diferente. */
async function acertar(t: Transacao, ambiente: string, fonte: Fonte, { registros, guardados, entrouEm }: Acerto) {
  const raiz = `orgs/${ambiente}`
  // Starts with everything stored and loses each request that still waits; what remains is deleted
  // at the end.
  const sobras = new Map(guardados.map(pedido => [pedido.alvoId, pedido]))
  const esperam = registros.filter(fonte.espera)
  const juiz = esperam.length ? await fonte.lerJuiz(t, ambiente, esperam, hoje()) : null
  let equipe: Equipe | undefined
  for (const registro of esperam) {
    const guardado = sobras.get(registro.id)
    const id = idNaCaixa(fonte.tipo, registro.id)
    // Only an explicit false dispenses the approval: a judge without `exige` gives undefined, and
    // the request stays.
    if (juiz!.exige?.(registro) === false) {
      const saida = { decisao: 'saiu', canal: 'sistema', motivo: 'Deixou de precisar de aprovação.' } as const
      if (guardado)
        t.gravar(`${raiz}/aprovacoes_decisoes/${id}__${Date.now()}`, novaDecisao(guardado, saida, new Date()))
      // The entry was not taken out of `sobras`, so the deletion at the end removes it. With it
      // gone, a later run does not note the same exit again.
      continue
    }
    sobras.delete(registro.id)
    // Read at most once, and only if some request really stays in the box.
    equipe ??= await lerEquipe(t, ambiente, hoje())
    const descrito = descreverPedido(fonte, registro, equipe)
    // The stored date comes first, so editing a request does not restart its wait. One that left
    // and came back has no entry any more and takes the moment of the new change.
    const desde = guardado?.desde || entrouEm || descrito.desde || agoraEmISO()
    const pedido = { ...descrito, ...quemDecide(fonte, registro, juiz!, equipe), desde }
    // Entries read back carry their `id`, which is not written in the data; it is added here just
    // so the comparison is fair.
    if (!iguais({ ...pedido, id }, guardado ?? null)) t.gravar(`${raiz}/aprovacoes/${id}`, pedido)
  }
  for (const { id } of sobras.values()) t.apagar(`${raiz}/aprovacoes/${id}`)
}

/** Para quando muda quem decide: a política, as pessoas, uma substituição ou o dia. */
export async function refazerCaixa(banco: Banco, ambiente: string): Promise<void> {
  const raiz = `orgs/${ambiente}`
  // Each source has its own transaction, so a failure midway leaves the earlier sources already
  // updated; running it again is harmless, since equal entries are not rewritten.
  for (const fonte of FONTES)
    await banco.transacao(async t =>
      acertar(t, ambiente, fonte, {
        registros: await t.buscar(`${raiz}/${fonte.colecao}`, { filtros: [fonte.abertos] }),
        guardados: await t.buscar<PedidoNaCaixa>(`${raiz}/aprovacoes`, { filtros: [['tipo', '==', fonte.tipo]] }),
      }),
    )
}

/** Para quando muda o que se exige. O pedido que deixou de esperar fica para `acompanharPedido`, que anota a saída. */
export const reverOsQueEsperam = (banco: Banco, ambiente: string, fonte: Fonte): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ambiente}`
    const abertos = await t.buscar<Registro>(`${raiz}/${fonte.colecao}`, { filtros: [fonte.abertos] })
    const esperam = new Set(abertos.filter(fonte.espera).map(({ id }) => id))
    const naCaixa = await t.buscar<PedidoNaCaixa>(`${raiz}/aprovacoes`, { filtros: [['tipo', '==', fonte.tipo]] })
    // Entries whose record no longer waits are held back. Passed on, they would be deleted as
    // leftovers before their exit was noted.
    const guardados = naCaixa.filter(({ alvoId }) => esperam.has(alvoId))
    await acertar(t, ambiente, fonte, { registros: abertos, guardados })
  })

async function anotarSaida(t: Transacao, fonte: Fonte, disparo: Disparo, guardado: PedidoNaCaixa | null) {
  const { ambiente, antes, depois, autor, em } = disparo
  // Continues only when this change took the record out of the queue. A creation, or an edit of a
  // request that still waits, stops here.
  if (!antes || !fonte.espera(antes) || (depois && fonte.espera(depois))) return
  const desfecho: Desfecho | null = depois ? fonte.desfecho(depois) : { decisao: 'saiu' }
  if (!desfecho) return
  // With no entry stored and no approval required, the request was never in the box, so there is
  // no exit to tell.
  if (!guardado && (await fonte.lerJuiz(t, ambiente, [antes], hoje())).exige?.(antes) === false) return
  // The moment of the change is part of the id, so the same event delivered twice finds its own
  // entry and stops.
  const caminho = `orgs/${ambiente}/aprovacoes_decisoes/${idNaCaixa(fonte.tipo, antes.id)}__${+em}`
  if (await t.ler(caminho)) return
  const pedido = guardado ?? descreverPedido(fonte, antes, await lerEquipe(t, ambiente, hoje()))
  // What the record says about who decided comes before the author of the change; with neither,
  // the entry has no name and its channel is 'sistema'.
  const porUid = desfecho.porUid ?? autor?.uid ?? null
  const porNome = desfecho.porNome ?? autor?.nome ?? null
  const [canal, motivo] = [porNome ? 'nao-registrado' : 'sistema', desfecho.motivo ?? null] as const
  t.criar(caminho, novaDecisao(pedido, { decisao: desfecho.decisao, porUid, porNome, motivo, canal }, em))
}

/** A caixa segue o registro como está agora; o histórico, a mudança que o tirou da fila. */
export const acompanharPedido = (banco: Banco, fonte: Fonte, disparo: Disparo): Promise<void> =>
  banco.transacao(async t => {
    const { ambiente, id, em } = disparo
    // Reads the record again instead of using `depois`: events may arrive late or out of order,
    // and the box must show the current state.
    const registro = await t.ler<Registro>(`orgs/${ambiente}/${fonte.colecao}/${id}`)
    const guardado = await t.ler<PedidoNaCaixa>(`orgs/${ambiente}/aprovacoes/${idNaCaixa(fonte.tipo, id)}`)
    await anotarSaida(t, fonte, disparo, guardado)
    await acertar(t, ambiente, fonte, {
      registros: registro ? [registro] : [],
      guardados: guardado ? [guardado] : [],
      entrouEm: em.toISOString(),
    })
  })
