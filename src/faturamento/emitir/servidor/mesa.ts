/*
 * Gathers, inside one transaction, what is needed to issue an invoice, and refuses what the user
 * may not reach. abrirMesaDaEmissao comes first and reads the locks and settings that the other
 * steps share. lerOContrato then works out the contract as it stands for one invoice and reads
 * only the records tied to it, plus the companies. Its result feeds the month's list, the audit
 * and the retention rules alike.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { tudoOQueValeu } from '@/data/passado/passado'
import { abrirMesa, type MesaDeAlguem } from '@/data/servidor/mesa'
import type { Posto } from '@/escalas/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { clientesQueTeve, contratoDaFatura } from '../../contratos/contratoNoMes'
import { contratoAteOEncerramento, type EncerramentoDeContrato } from '../../contratos/contratoSituacao'
import type { ConfigDaAuditoria } from '../../fechamento/controle'
import type { Travas } from '../../fechamento/travaFaturamento'
import type { Medicao } from '../../medir/tipos'
import { lerTravas } from '../../servidor/faturaNaMesa'
import type { Contrato, Fatura } from '../../tipos'
import type { ContextoDoFaturamento } from '../aFaturar'
import { normalizarAuditoria } from '../configDaAuditoria'

/** Onde se emite uma fatura: se algo do que foi lido mudar antes do commit, tudo roda de novo. */
export interface MesaDaEmissao extends MesaDeAlguem {
  hoje: Dia
  contexto: ContextoDoFaturamento
  travas: Travas
  auditoria: ConfigDaAuditoria
}

export async function abrirMesaDaEmissao(
  t: Transacao,
  ator: Ator,
  contexto: ContextoDoFaturamento,
): Promise<MesaDaEmissao> {
  const mesa = abrirMesa(t, ator)
  const travas = await lerTravas(t, mesa.raiz)
  // The day is taken once here, so the steps that use this table agree on it even if midnight
  // passes meanwhile.
  return { ...mesa, hoje: hoje(), contexto, travas, auditoria: normalizarAuditoria(travas.cfgFat?.auditoria) }
}

/**
 * An absent company or client goes in as '', so an invoice without one is still put to the check
 * instead of skipping it.
 */
export function exigirAlcance(
  ator: Ator,
  { empresaId = '', clienteId = '' }: Partial<Pick<Fatura, 'empresaId' | 'clienteId'>>,
) {
  if (!estaAoAlcance('faturas', ator, { id: '', dados: { empresaId, clienteId } }))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança esta empresa ou este cliente.')
}

/** O posto de outro cliente levaria a receita desta fatura para a margem dele. */
export async function exigirPostoDoCliente(
  { t, raiz }: Pick<MesaDaEmissao, 't' | 'raiz'>,
  { postoId, clienteId }: Pick<Fatura, 'postoId' | 'clienteId'>,
) {
  // No post means nothing to check, but an id that finds no post is refused. The client is looked
  // for among the values tudoOQueValeu gives, not compared with the post's current `clienteId`
  // alone.
  const posto = postoId ? await t.ler<Posto>(`${raiz}/postos/${postoId}`) : null
  if (postoId && !(posto && tudoOQueValeu(posto, 'clienteId').includes(clienteId)))
    throw recusa('Escolha um posto deste cliente.')
}

/**
 * Só o que é deste contrato, com o cliente e a empresa que tem para esta fatura e até ao dia em que se encerrou: emitir não fica mais caro
 * quando o ambiente cresce.
 */
export async function lerOContrato(
  { t, ator, raiz, hoje, contexto, travas }: MesaDaEmissao,
  contratoId: string,
  fatura: Partial<Pick<Fatura, 'competencia' | 'clienteId' | 'adicional'>>,
) {
  const gravado = await t.ler<Contrato>(`${raiz}/contratos/${contratoId}`)
  if (!gravado) throw recusa('O contrato não existe mais — recarregue a página.')
  const com = <T>(colecao: string, campo: string, valor = '') =>
    t.buscar<T>(`${raiz}/${colecao}`, { filtros: [[campo, '==', valor]] })
  // Read before the rest because the closures shape the contract, and the contract resolved for
  // this invoice decides which client, company and posts matter. These can differ from the ones in
  // the stored record, so the reach check also waits for it.
  const encerramentos = await com<EncerramentoDeContrato>('contratos_encerramentos', 'contratoId', contratoId)
  const contrato = contratoDaFatura(contratoAteOEncerramento(gravado, encerramentos), fatura)
  exigirAlcance(ator, contrato)
  const { clienteId = '', empresaId } = contrato
  // A blank id would leave a path with no document in it, so the read is skipped and the client is
  // null.
  const cliente = clienteId.trim() ? await t.ler<Cliente>(`${raiz}/clientes/${clienteId}`) : null
  const postos = await t.buscar<Posto>(`${raiz}/postos`, {
    filtros: [['clienteId', 'in', clientesQueTeve(contrato)]],
  })
  const empresas = await t.buscar<Empresa>(`${raiz}/empresas`)
  // The caller's context is spread first so that the fields below win over it. `contratos` holds
  // this contract alone, which keeps functions that expect a list within it.
  return {
    ...contexto,
    hoje,
    contrato,
    contratos: [contrato],
    faturas: await com<Fatura>('faturas', 'contratoId', contratoId),
    medicoes: await com<Medicao>('medicoes', 'contratoId', contratoId),
    encerramentos,
    postos,
    postosDoCliente: postos,
    clientes: cliente ? [cliente] : [],
    cliente,
    empresas,
    /** A do contrato. */
    empresa: empresas.find(({ id }) => id === empresaId) ?? null,
    cfgFat: travas.cfgFat,
  }
}

export type DadosDoContrato = Awaited<ReturnType<typeof lerOContrato>>
