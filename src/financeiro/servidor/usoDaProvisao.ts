import type { Filtro } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Despesa, type LancamentoDaDespesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { CATEGORIA_DA_FOLHA_SEM_POSTO, CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { camposAlterados } from '../pagar/camposAGravar'
import { categoriaDaLinha } from '../plano/classificacao'
import { abrirRateios } from '../rateio'

type Campos = Partial<LancamentoDaDespesa>

const { provisoes, salario } = CATEGORIAS_DA_PONTE

const DIZEM_O_USO: readonly string[] = [
  'categoriaId',
  'categoriaLegado',
  'rateio',
  'valorCentavos',
  'empresaId',
  'dataCompetencia',
]

const daEmpresa = (empresaId: string | undefined): Filtro[] =>
  empresaId ? [['empresaId', 'in', [empresaId, '', null]]] : []

const pagaProvisoes = (conta: Campos) =>
  abrirRateios([conta as Despesa]).despesas.some(linha => categoriaDaLinha(linha) === provisoes)

async function primeiraDaFolha(
  t: Transacao,
  raiz: string,
  categoriaId: string,
  empresaId: string | undefined,
): Promise<Dia | undefined> {
  const [conta] = await t.buscar<Despesa>(`${raiz}/despesas`, {
    filtros: [
      ['categoriaId', '==', categoriaId],
      ['origem', '==', ORIGEM_DA_PONTE],
      ['status', '!=', 'Cancelada'],
      ...daEmpresa(empresaId),
    ],
    ordem: [['dataCompetencia', 'asc']],
    limite: 1,
  })
  return conta?.dataCompetencia
}

/**
 * Dá a marca das férias e do 13º que a folha já levou ao resultado, aos poucos, a quem lança ou muda o pagamento deles. Onde ela não
 * provisiona, ou antes de o fazer, o pagamento é o custo. O que tem origem já nasce com a sua.
 */
export function leitorDoUsoDaProvisao(t: Transacao, raiz: string) {
  const desde = new Map<string | undefined, Promise<Dia | undefined>>()

  /** A provisão de quem não tem posto vai na linha única da estrutura: numa empresa só de escritório, é a que há. */
  async function provisionaDesde(empresaId: string | undefined) {
    const primeira = (categoriaId: string) => primeiraDaFolha(t, raiz, categoriaId, empresaId)
    const provisao = await primeira(provisoes)
    if (provisao || (await primeira(salario))) return provisao
    return primeira(CATEGORIA_DA_FOLHA_SEM_POSTO)
  }

  return async (campos: Campos, atual?: Despesa): Promise<Pick<Campos, 'usoDaProvisao'>> => {
    const conta = { ...atual, ...campos }
    const { origem, empresaId, dataCompetencia = '' } = conta
    if (origem || (atual && !camposAlterados(atual, campos).some(campo => DIZEM_O_USO.includes(campo)))) return {}
    const paga = pagaProvisoes(conta)
    if (paga && !desde.has(empresaId)) desde.set(empresaId, provisionaDesde(empresaId))
    const primeira = paga && (await desde.get(empresaId))
    const usoDaProvisao = !!primeira && dataCompetencia >= primeira
    return usoDaProvisao === !!atual?.usoDaProvisao ? {} : { usoDaProvisao }
  }
}

/** As férias que se pagaram antes de se lançar a primeira folha são uso da provisão dela, como as que se pagam depois. */
export async function marcarOsUsosDeAntes(t: Transacao, raiz: string, criadas: readonly Campos[]): Promise<void> {
  const daFolha = criadas.filter(({ origem }) => origem === ORIGEM_DA_PONTE)
  for (const [empresaId, suas] of agruparPor(daFolha, um => um.empresaId)) {
    const em = (categoria: string) => suas.filter(({ categoriaId }) => categoriaId === categoria)
    const soEscritorio =
      !em(provisoes).length && !em(salario).length && !(await primeiraDaFolha(t, raiz, salario, empresaId))
    const comProvisao = em(soEscritorio ? CATEGORIA_DA_FOLHA_SEM_POSTO : provisoes)
    if (!comProvisao.length) continue
    const [desde = ''] = comProvisao.map(um => um.dataCompetencia).sort()
    const pagas = await t.buscar<Despesa>(`${raiz}/despesas`, {
      filtros: [
        ['categoriaId', '==', provisoes],
        ['dataCompetencia', '>=', desde],
        ['origem', 'in', ['', null]],
        ['usoDaProvisao', '!=', true],
        ...daEmpresa(empresaId),
      ],
    })
    for (const { id } of pagas) t.atualizar(`${raiz}/despesas/${id}`, { usoDaProvisao: true, atualizadoEm: new Date() })
  }
}
