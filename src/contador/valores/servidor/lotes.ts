/*
 * Holds the paths of lots and the reads that the other steps share, together with the check an
 * item must pass. lerLote joins reading with the company check, so callers get a lot only after
 * access to its company has been confirmed. abrirConferencia loads the environment's catalogues
 * once and returns two functions that reuse them for as many items as the caller has.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Leitor } from '@/data/contador/servidor/publicados'
import type { ItemDoRascunho } from '@/data/contador/valorDoContador'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { type CategoriaFinanceira, planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import { conferirEmpresa } from '../../servidor/funcaoDaCentral'
import { estaEmAberto, type RegistroNoAlcance } from '../../trava/camposDoRegistro'
import { empresaPadrao, noAlcance, registrosDaCentral } from '../../trava/servidor/registrosDaCentral'
import type { RegistroGerenciado } from '../../trava/traducoes'
import { type ChaveDoCatalogo, chaveDoCatalogo } from '../chaves'
import { problemaDoItem } from '../conferirItem'
import { chavesDoDePara } from '../dePara'
import { ITENS, LOTES, type LoteDoContador } from '../tipos'

export const caminhoDoLote = (orgId: string, loteId: string) => `orgs/${orgId}/${LOTES}/${loteId}` as const
export const itensDoLote = (orgId: string, loteId: string): string => `${caminhoDoLote(orgId, loteId)}/${ITENS}`
/** Fora do lote, que as listas leem inteiro. */
export const retratoDoLote = (orgId: string, loteId: string): string => `${caminhoDoLote(orgId, loteId)}/retrato/campos`

/** A empresa que se confere é a do lote guardado, diga o pedido o que disser. */
export async function lerLote(leitor: Leitor, contexto: Contexto, loteId: string): Promise<LoteDoContador> {
  const lote = await leitor.ler<LoteDoContador>(caminhoDoLote(contexto.ator.orgId, loteId))
  if (!lote) throw new ErroDaNuvem('not-found', 'Este lote não existe mais.')
  await conferirEmpresa(contexto, lote.empresaId)
  return lote
}

export const linhasDeBaseDaEmpresa = (leitor: Leitor, orgId: string, empresaId: string): Promise<LoteDoContador[]> =>
  leitor.buscar<LoteDoContador>(`orgs/${orgId}/${LOTES}`, {
    filtros: [
      ['empresaId', '==', empresaId],
      ['origem', '==', 'linha_de_base'],
    ],
  })

/**
 * The import and the later search for changes both go through this filter, so they compare the
 * same kind of records.
 */
export const emAbertoNaEmpresa = async (
  leitor: Leitor,
  orgId: string,
  empresaId: string,
): Promise<RegistroNoAlcance[]> =>
  (await registrosDaCentral(leitor, orgId)).filter(
    alvo => alvo.empresaId === empresaId && estaEmAberto(alvo.alcance, alvo.registro),
  )

/** Confere itens contra o que o ambiente tem: as categorias do plano, os serviços e os contratos de cada empresa. */
export async function abrirConferencia(leitor: Leitor, orgId: string) {
  // These three reads don't depend on the item, so they are done once. A missing dp document is
  // tolerated: the plan is then built from undefined.
  const [dp, fiscal, padrao] = await Promise.all([
    leitor.ler<{ categoriasFinanceiras?: CategoriaFinanceira[] }>(`orgs/${orgId}/config/dp`),
    leitor.ler(`orgs/${orgId}/config/servicos_fiscais`),
    empresaPadrao(leitor, orgId),
  ])
  const dePara = chavesDoDePara(planoDeContasEfetivo(dp?.categoriasFinanceiras))
  const servicos = lerServicosFiscais(fiscal).servicos.map(({ id }) => id)
  // The fixed catalogue comes first; account keys are built per environment, since they follow its
  // plan of accounts.
  const info = (chave: string): ChaveDoCatalogo | undefined =>
    chaveDoCatalogo(chave) ?? dePara.find(uma => uma.chave === chave)

  async function problemaDoEscopo({ escopo, empresaId }: ItemDoRascunho): Promise<string | null> {
    if (escopo.tipo === 'cnpj') return null
    if (escopo.tipo === 'servico')
      return servicos.includes(escopo.id) ? null : 'Este serviço não está no catálogo fiscal.'
    const contrato = await leitor.ler<RegistroGerenciado>(`orgs/${orgId}/contratos/${escopo.id}`)
    // The company comes from noAlcance, which also receives the default company, not straight from
    // the contract's field. A missing contract makes dele falsy and gets the same refusal.
    const dele = contrato && noAlcance('contratos', contrato, padrao).empresaId === empresaId
    return dele ? null : 'Este contrato não é desta empresa.'
  }

  return {
    rotulo: (chave: string): string => info(chave)?.rotulo ?? chave,
    // problemaDoItem runs first and waits for no read; the scope, which may need a contract from
    // the database, is looked at only if it found nothing.
    problema: async (item: ItemDoRascunho) => problemaDoItem(item, info(item.chave)) ?? (await problemaDoEscopo(item)),
  }
}
