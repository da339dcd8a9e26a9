import type { ConvencaoDaBiblioteca, FuncaoDaTabela } from '@/convencoes/tipos'
import type { Dia } from '@/data/calendario/dias'
import { limparDocumento } from '@/data/texto/documento'
import type { AlteracaoDeSalario, Cargo, OrigemDoSalario } from '../tipos'
import { formatarNomeDeCargo, normalizarNomeDeCargo } from './nomeDeCargo'

/** As que valem nesse dia. O acordo de uma empresa não serve às outras: `cnpjs` são os das daqui, sem pontuação. */
export const convencoesVigentes = (
  convencoes: readonly ConvencaoDaBiblioteca[],
  dia: Dia,
  cnpjs: ReadonlySet<string>,
): ConvencaoDaBiblioteca[] =>
  convencoes.filter(
    ({ vigenteDe, vigenteAte, tipo, empresaCnpj }) =>
      vigenteDe <= dia &&
      (!vigenteAte || vigenteAte >= dia) &&
      (tipo !== 'act' || cnpjs.has(limparDocumento(empresaCnpj))),
  )

type RelacaoComOPiso = 'igual' | 'acima' | 'abaixo' | 'sem-salario'

export interface PisoDoCargo {
  convencao: ConvencaoDaBiblioteca
  centavos: number
  complemento?: string
  relacao: RelacaoComOPiso
  /** O salário do cargo foi puxado desta convenção. */
  registrada: boolean
}

function relacaoComOPiso(salario: number | undefined, piso: number): RelacaoComOPiso {
  if (!salario || !(salario > 0)) return 'sem-salario'
  if (salario === piso) return 'igual'
  return salario > piso ? 'acima' : 'abaixo'
}

const tabelasPorNome = new WeakMap<ConvencaoDaBiblioteca, ReadonlyMap<string, FuncaoDaTabela>>()

/** Uma convenção tem centenas de funções, e cada cargo da tabela procura em todas as convenções a cada tecla. */
function tabelaPorNome(convencao: ConvencaoDaBiblioteca): ReadonlyMap<string, FuncaoDaTabela> {
  let tabela = tabelasPorNome.get(convencao)
  if (!tabela) {
    const funcoes = convencao.tabelaDeFuncoes ?? []
    tabela = new Map(funcoes.toReversed().map(funcao => [normalizarNomeDeCargo(funcao.nome), funcao]))
    tabelasPorNome.set(convencao, tabela)
  }
  return tabela
}

function pisoNaConvencao(cargo: Cargo, convencao: ConvencaoDaBiblioteca): PisoDoCargo[] {
  const nome = normalizarNomeDeCargo(cargo.nome)
  const funcao = tabelaPorNome(convencao).get(nome)
  if (!nome || !funcao || !Number.isFinite(funcao.centavos)) return []
  const { centavos, complemento } = funcao
  const relacao = relacaoComOPiso(cargo.salarioBaseCentavos, centavos)
  return [{ convencao, centavos, ...(complemento && { complemento }), relacao, registrada: false }]
}

/** Os pisos do cargo nas convenções: só o daquela de onde o salário veio, quando ela ainda traz o cargo. */
export function pisosDoCargo(cargo: Cargo, convencoes: readonly ConvencaoDaBiblioteca[]): PisoDoCargo[] {
  const deOrigem = convencoes.find(({ id }) => id === cargo.origem?.convencaoId)
  const [registrado] = deOrigem ? pisoNaConvencao(cargo, deOrigem) : []
  if (registrado) return [{ ...registrado, registrada: true }]
  return convencoes
    .flatMap(convencao => pisoNaConvencao(cargo, convencao))
    .sort(
      (a, b) =>
        Number(b.relacao === 'igual') - Number(a.relacao === 'igual') ||
        (b.convencao.vigenteDe ?? '').localeCompare(a.convencao.vigenteDe ?? ''),
    )
}

const cargosPorNome = (cargos: readonly Cargo[]) =>
  new Map(cargos.map(cargo => [normalizarNomeDeCargo(cargo.nome), cargo]))

export interface FuncaoCasada extends FuncaoDaTabela {
  /** O cargo da empresa com o mesmo nome. */
  existente: Cargo | null
  salarioAtualCentavos: number | null
}

/** A tabela de uma convenção ao lado dos cargos da empresa, com o nome que cada função tem ou terá entre eles. */
export function casarTabelaComCargos(funcoes: readonly FuncaoDaTabela[], cargos: readonly Cargo[]): FuncaoCasada[] {
  const porNome = cargosPorNome(cargos)
  return funcoes.map(funcao => {
    const existente = porNome.get(normalizarNomeDeCargo(funcao.nome)) ?? null
    return {
      ...funcao,
      nome: existente?.nome ?? formatarNomeDeCargo(funcao.nome),
      existente,
      salarioAtualCentavos: existente?.salarioBaseCentavos ?? null,
    }
  })
}

interface SalariosAplicados {
  cargos: Cargo[]
  criados: number
  atualizados: number
}

/** Os cargos com o piso das funções escolhidas; a função que nenhum cargo tem vira um cargo novo, no fim da lista. */
export function aplicarSalariosDaConvencao(
  cargos: readonly Cargo[],
  funcoes: readonly Pick<FuncaoDaTabela, 'nome' | 'centavos'>[],
  origem?: OrigemDoSalario,
): SalariosAplicados {
  const resultado: SalariosAplicados = { cargos: [...cargos], criados: 0, atualizados: 0 }
  for (const { nome, centavos } of funcoes) {
    const chave = normalizarNomeDeCargo(nome)
    const lugar = resultado.cargos.findIndex(cargo => normalizarNomeDeCargo(cargo.nome) === chave)
    const salario = { salarioBaseCentavos: centavos, ...(origem && { origem }) }
    const existente = resultado.cargos[lugar]
    if (existente) {
      resultado.cargos[lugar] = { ...existente, ...salario }
      if ((existente.salarioBaseCentavos ?? 0) !== centavos) resultado.atualizados++
    } else {
      resultado.cargos.push({ nome, ativo: true, contaNaCota: true, ...salario })
      resultado.criados++
    }
  }
  return resultado
}

const comoSalario = (centavos: unknown): number | null => (typeof centavos === 'number' ? centavos : null)

/** O que uma gravação da tabela muda nos salários: um cargo que troca de nome sai com o velho e entra com o novo. */
export function mudancasDosCargos(
  antes: readonly Cargo[],
  depois: readonly Cargo[],
  carimbo: Pick<AlteracaoDeSalario, 'origem' | 'por' | 'em'>,
): AlteracaoDeSalario[] {
  const velhos = cargosPorNome(antes)
  const novos = cargosPorNome(depois)
  const entraram = depois.flatMap(({ nome, salarioBaseCentavos }): AlteracaoDeSalario[] => {
    const velho = velhos.get(normalizarNomeDeCargo(nome))
    const para = comoSalario(salarioBaseCentavos)
    if (!velho) return [{ cargo: nome, tipo: 'criado', de: null, para, ...carimbo }]
    const de = comoSalario(velho.salarioBaseCentavos) ?? 0
    return de === (para ?? 0) ? [] : [{ cargo: nome, tipo: 'salario', de, para: para ?? 0, ...carimbo }]
  })
  const sairam = antes
    .filter(({ nome }) => !novos.has(normalizarNomeDeCargo(nome)))
    .map(
      ({ nome, salarioBaseCentavos }): AlteracaoDeSalario => ({
        cargo: nome,
        tipo: 'removido',
        de: comoSalario(salarioBaseCentavos),
        para: null,
        ...carimbo,
      }),
    )
  return [...entraram, ...sairam]
}

const MAXIMO_NO_HISTORICO = 300

export const acrescentarAoHistoricoDosCargos = (
  historico: readonly AlteracaoDeSalario[] | undefined,
  novas: readonly AlteracaoDeSalario[],
  maximo = MAXIMO_NO_HISTORICO,
): AlteracaoDeSalario[] => [...novas, ...(historico ?? [])].slice(0, maximo)
