/*
 * Reads and writes remessas together with their diárias, for the actions that change them. Access
 * is settled first, by the empresa that pays; lerMesa then gathers the current records, other code
 * decides on the changes, and gravarAlteracoes stores them. All of it works on the transaction
 * received from the caller, so reads and writes succeed or fail together. When diárias change id,
 * the references held by the remessas are rewritten here too.
 */
import type { PartesDe } from '@nuvem/comum/colecoes'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { empresaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import type { Ator } from '@/sessao/permissoes/ator'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import { mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import type { RemessaDeEvento } from '../../tiposDaNoite'
import type { AlteracoesDaConciliacao } from '../conciliar'
import type { PresencasPorId, RemessasPorId } from '../estadoDasDiarias'

/**
 * A missing map counts as empty, so the result is an object even for a record without that field.
 */
const mapearValores = <De, Para>(mapa: Record<string, De>, mudar: (valor: De) => Para): Record<string, Para> =>
  Object.fromEntries(Object.entries(mapa ?? {}).map(([chave, valor]) => [chave, mudar(valor)]))

type QuemPede = Pick<Contexto, 'banco' | 'ator'>

export const caminhoDaRemessa = (ambiente: string, id: string) => `orgs/${ambiente}/eventos_remessas/${id}` as const

/** Quem só cuida de algumas empresas não paga pela conta de outra. */
export async function conferirQuemPaga(t: Transacao, contexto: QuemPede, cnpj: string | undefined): Promise<void> {
  // A remessa without cnpjPagador names no empresa, so there is no limit to compare.
  if (!cnpj) return
  const empresas = await t.buscar(`orgs/${contexto.ator.orgId}/empresas`)
  await conferirLimites(contexto, { empresa: empresaQuePaga({ cnpj }, empresas)?.id })
}

/** Das que se acham de uma vez, as pagas pela conta de uma empresa que a pessoa alcança. */
export async function soAsQueAlcanca(
  t: Transacao,
  ator: Ator,
  remessas: RemessaDeEvento[],
): Promise<RemessaDeEvento[]> {
  const empresas = await t.buscar(`orgs/${ator.orgId}/empresas`)
  // Kept when no paying empresa can be identified, whether the CNPJ is absent or matches none;
  // dropped only if the empresa is known and out of reach.
  return remessas.filter(({ cnpjPagador }) => {
    const empresa = cnpjPagador && empresaQuePaga({ cnpj: cnpjPagador }, empresas)
    return !empresa || alcancaEmpresa(ator, empresa.id)
  })
}

/**
 * Existence is tested before permission, because the check needs the cnpjPagador of the record.
 */
export async function lerRemessa(t: Transacao, contexto: QuemPede, id: string): Promise<RemessaDeEvento> {
  const remessa = await t.ler<RemessaDeEvento>(caminhoDaRemessa(contexto.ator.orgId, id))
  if (!remessa) throw recusa('O registro já não existe — alguém apagou antes.')
  await conferirQuemPaga(t, contexto, remessa.cnpjPagador)
  return remessa
}

export interface MesaDasRemessas {
  presencas: PresencasPorId
  /** As da mesa, e as outras em que alguma destas diárias espera. */
  remessas: RemessasPorId
}

/** As diárias como estão guardadas agora: a página pode ter lido outra coisa. */
export async function lerMesa(
  t: Transacao,
  ambiente: string,
  remessas: readonly RemessaDeEvento[],
): Promise<MesaDasRemessas> {
  const raiz = `orgs/${ambiente}`
  // A diária may sit in several of the remessas, so repeated ids are removed before the search,
  // which is skipped if none remain.
  const ids = [...new Set(remessas.flatMap(({ presencaIds }) => presencaIds))]
  const presencas = ids.length ? await t.buscar(`${raiz}/eventos_presencas`, { filtros: [[CAMPO_ID, 'in', ids]] }) : []
  const daMesa = new Set(remessas.map(({ id }) => id))
  // A diária can point to a remessa outside the ones received. If r1 is on the mesa and its diária
  // has remessaId 'r2', then r2 is read as well; null references are dropped on the next line.
  const delas = presencas.flatMap(({ remessaId, remessaQueJaPagou }) => [remessaId, remessaQueJaPagou])
  const outras = [...new Set(delas.flatMap(id => id || []))].filter(id => !daMesa.has(id))
  const lidas = outras.length ? await t.buscar(`${raiz}/eventos_remessas`, { filtros: [[CAMPO_ID, 'in', outras]] }) : []
  return { presencas: mapaPorId(presencas), remessas: mapaPorId([...remessas, ...lidas]) }
}

/** As diárias e a remessa mudam no mesmo commit. */
export function gravarAlteracoes(
  t: Transacao,
  ator: Ator,
  { presencas, remessas }: Pick<AlteracoesDaConciliacao, 'presencas' | 'remessas'>,
  agora: string,
): void {
  // The history entry is appended to what the presença already had, since writing it alone would
  // replace the earlier entries.
  for (const { presenca, dados, historico } of presencas)
    mudarPresenca(t, ator, presenca, {
      ...dados,
      ...(historico && { pagamentoHistorico: [...(presenca.pagamentoHistorico ?? []), historico] }),
    })
  for (const { remessa, conciliacao, status } of remessas) {
    // New results are laid over the old ones by label, so labels untouched by this change keep
    // theirs. pagaEm is set the first time the status is 'paga' and not moved afterwards.
    const mudou = {
      conciliacao: { ...remessa.conciliacao, ...conciliacao },
      status,
      conciliadoEm: agora,
      ...(status === 'paga' && !remessa.pagaEm && { pagaEm: agora }),
    } satisfies PartesDe<'eventos_remessas'>
    t.atualizar(caminhoDaRemessa(ator.orgId, remessa.id), mudou)
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: 'eventos_remessas',
      docId: remessa.id,
      antes: { status: remessa.status },
      depois: { status },
    })
  }
}

/** Ao juntar duas fichas, a presença ganha outro id: a remessa que a pagou continua a ser dela. */
export async function trocarDiariasNasRemessas(
  t: Transacao,
  ambiente: string,
  novoIdDa: ReadonlyMap<string, string>,
  desde: Dia,
): Promise<void> {
  // An id that was not replaced comes back as it is.
  const trocar = (id: string) => novoIdDa.get(id) ?? id
  const remessas = await t.buscar(`orgs/${ambiente}/eventos_remessas`, {
    filtros: [['data', '>=', desde]],
  })
  for (const { id, presencaIds, vinculos, vinculosMultiplos, recibo } of remessas) {
    // Leaves untouched the remessas that hold none of the replaced ids.
    if (!presencaIds.some(presencaId => novoIdDa.has(presencaId))) continue
    // The same swap runs wherever the id is stored: as a list item, as the value behind a Pix
    // label, and as the key in recibo.porPresenca. With 'a' replaced by 'b', a vinculo X → 'a'
    // becomes X → 'b'. Missing one of them would split the remessa from its diária.
    t.atualizar(caminhoDaRemessa(ambiente, id), {
      presencaIds: presencaIds.map(trocar),
      vinculos: mapearValores(vinculos, trocar),
      ...(vinculosMultiplos && { vinculosMultiplos: mapearValores(vinculosMultiplos, ids => ids.map(trocar)) }),
      ...(recibo && {
        recibo: {
          ...recibo,
          porPresenca: Object.fromEntries(Object.entries(recibo.porPresenca).map(([de, conta]) => [trocar(de), conta])),
        },
      }),
    })
  }
}
