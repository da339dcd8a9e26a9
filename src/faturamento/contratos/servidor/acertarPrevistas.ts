/*
 * Brings the invoices in `mesa` into line with their contract, inside the caller's transaction.
 * For each one it computes the fields that differ, asks the billing lock whether editing is
 * allowed, then writes the merged record and its audit entry together.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { gravarComData } from '@/data/servidor/mesa'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { ContextoDoFaturamento } from '../../emitir/aFaturar'
import { podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import { type ContratoDeAntes, previstaComoOContrato } from '../previstaComoOContrato'
import type { lerContratoNaMesa } from './contratoNaMesa'
import { lerOQueANotaRetem } from './oQueANotaRetem'

interface Acerto {
  ambiente: string
  mesa: NonNullable<Awaited<ReturnType<typeof lerContratoNaMesa>>>
  contexto: ContextoDoFaturamento
  era: ContratoDeAntes
  em: Dia
  clientes?: readonly Cliente[]
}

/** As faturas por emitir de um contrato passam a dizer o que ele diz, e a reter o que a nota delas vai reter. */
export async function acertarPrevistas(
  t: Transacao,
  { ambiente, mesa, contexto, era, em, clientes = mesa.clientes }: Acerto,
) {
  const raiz = `orgs/${ambiente}`
  const { contrato, faturas, travas, calendarioUtil } = mesa
  // Read once, before any write, so that one `reter` serves the whole loop.
  const { reter } = await lerOQueANotaRetem(t, raiz, mesa, contexto)
  for (const fatura of faturas) {
    const campos = previstaComoOContrato(fatura, { contrato, era, em, reter, clientes, calendarioUtil }, contexto.fonte)
    // No fields means nothing to change. An invoice the lock refuses is passed over without an
    // error, so one closed month does not stop the others.
    if (!campos || !podeMexerNoFaturamento({ ...travas, acao: 'editar', fatura }).ok) continue
    const depois = { ...fatura, ...campos }
    gravarComData({ t, raiz }, 'faturas', fatura, depois)
    anotarDaRotina(t, ambiente, { acao: 'alteracao', colecao: 'faturas', docId: fatura.id, antes: fatura, depois })
  }
}
