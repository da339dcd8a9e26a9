import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { tudoOQueValeu } from '@/data/passado/passado'
import { contratosAteOEncerramento, type EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import type { PropostaEmLista } from '../../propostas/tipos'
import type { FontesDaComissao } from '../apurarComissoes'
import type { Vendedor } from '../comissoesDevidas'
import type { ComissaoDoMes, ComissaoPorLancar, RegraDeComissao } from '../tipos'

const semRepetir = (ids: readonly (string | null | undefined)[]): string[] =>
  [...new Set(ids.filter(id => !!id))] as string[]

type LerPorId = <T>(colecao: string, ids: readonly (string | null | undefined)[]) => Promise<T[]>

/** O contrato é de quem levou o lead até a proposta de que ele saiu: o que está nele ou, sem isso, quem tem o lead hoje. */
async function lerQuemVendeu(porId: LerPorId, contratos: readonly Contrato[]) {
  const propostas = mapaPorId(
    await porId<PropostaEmLista>(
      'propostas_em_lista',
      contratos.map(({ vendedorId, propostaOrigemId }) => (vendedorId ? '' : propostaOrigemId)),
    ),
  )
  const leads = mapaPorId(
    await porId<Oportunidade>(
      'oportunidades',
      [...propostas.values()].map(({ oportunidadeId }) => oportunidadeId),
    ),
  )
  return new Map(
    contratos.flatMap(({ id, propostaOrigemId = '', vendedorId, vendedorNome = '' }): [string, Vendedor][] => {
      if (vendedorId) return [[id, { vendedorId, vendedorNome }]]
      const lead = leads.get(propostas.get(propostaOrigemId)?.oportunidadeId ?? '')
      if (!lead?.responsavelUid) return []
      return [[id, { vendedorId: lead.responsavelUid, vendedorNome: lead.responsavel ?? '' }]]
    }),
  )
}

/** O último dia de quem vende, pela ficha a que a conta está ligada. */
async function lerSaidas(porId: LerPorId, vendedores: readonly string[]): Promise<Map<string, Dia>> {
  const contas = await porId<PerfilDeUsuario & { id: string }>('usuarios', vendedores)
  const fichas = mapaPorId(
    await porId<Funcionario>(
      'funcionarios',
      contas.map(({ funcionarioId }) => funcionarioId),
    ),
  )
  return new Map(
    contas.flatMap(({ id, funcionarioId }): [string, Dia][] => {
      const saida = dataDaSaida(fichas.get(funcionarioId ?? '') ?? {})
      return saida ? [[id, saida]] : []
    }),
  )
}

/** Também dentro de uma transação: quem lança uma comissão não pode pagar o que um colega acaba de pôr noutra. */
export const lerContasDasComissoes = (banco: Pick<Banco, 'buscar'>, orgId: string): Promise<Despesa[]> =>
  banco.buscar<Despesa>(`orgs/${orgId}/despesas`, { filtros: [['comissao.competencia', '>', '']] })

/** Sem os limites de quem pediu: a comissão de alguém é uma conta só, com todos os contratos que vendeu. */
export async function lerFontesDaComissao(banco: Banco, orgId: string): Promise<FontesDaComissao> {
  const raiz = `orgs/${orgId}`
  const regras = await banco.buscar<RegraDeComissao>(`${raiz}/comissoes_regras`)
  const negociados = new Set(regras.map(({ contratoId }) => contratoId))
  const vendidos = (await banco.buscar<Contrato>(`${raiz}/contratos`)).filter(
    ({ id, propostaOrigemId }) => propostaOrigemId || negociados.has(id),
  )
  const encerramentos = await banco.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`)
  const contratos = contratosAteOEncerramento(vendidos, encerramentos)
  const porId: LerPorId = (colecao, ids) =>
    banco.buscar(`${raiz}/${colecao}`, { filtros: [[CAMPO_ID, 'in', semRepetir(ids)]] })
  const quemVendeu = await lerQuemVendeu(porId, contratos)
  const vendedores = [
    ...regras.flatMap(regra => tudoOQueValeu(regra, 'vendedorId')),
    ...[...quemVendeu.values()].map(({ vendedorId }) => vendedorId),
  ]
  const contratosIds = contratos.map(({ id }) => id)
  return {
    regras,
    contratos,
    quemVendeu,
    saidas: await lerSaidas(porId, vendedores),
    faturas: await banco.buscar<Fatura>(`${raiz}/faturas`, { filtros: [['contratoId', 'in', contratosIds]] }),
    contas: await lerContasDasComissoes(banco, orgId),
    fechadoAte: (await banco.ler<{ fechadoAte?: string }>(`${raiz}/config/dp`))?.fechadoAte,
  }
}

/** As que a pessoa alcança por inteiro: só com parte dos contratos, o total seria outro. */
export function aoAlcance<C extends Pick<ComissaoDoMes | ComissaoPorLancar, 'itens'>>(
  comissoes: readonly C[],
  fontes: FontesDaComissao,
  ator: Ator,
): C[] {
  const contratos = mapaPorId(fontes.contratos)
  const alcanca = (id: string) => {
    const contrato = contratos.get(id)
    return !contrato || estaAoAlcance('contratos', ator, { id, dados: { ...contrato } })
  }
  return comissoes.filter(({ itens }) => itens.every(({ contratoId }) => alcanca(contratoId)))
}
