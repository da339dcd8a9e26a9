/*
 * Lists the people whose salary in a given month is below the floor of their collective agreement.
 * The floor comes from the library table that the clauses in force point to. When they lead to no
 * table, it comes from the agreement matching the person's place and union category, then from the
 * base salary recorded on the job. The amount is scaled by weekly hours before it is compared with
 * the salary. Results are remembered per case, so people in the same situation share one search.
 */
import { nomesDoCargo } from '@/cadastro/cargos'
import { categoriaSindicalDoCargo } from '@/cadastro/cargos/categoriaDoCargo'
import { funcaoDoCargo } from '@/cadastro/cargos/funcaoDoCargo'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { convencoesVigentes, pisosDoCargo } from '@/cadastro/cargos/salariosDosCargos'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { ehAprendiz, ehTempoParcial } from '@/cadastro/vinculo'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { compararTexto } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { type Biblioteca, daBiblioteca } from './regua/biblioteca'
import type { ClausulasEmVigor } from './regua/clausulasEfetivas'
import { funcaoPeloNome } from './regua/enquadrarPessoa'
import type { ReguaSindical } from './regua/registro'
import { casoNaRegua, clausulasDaPessoaNaData } from './regua/reguaDaPessoa'
import type { ConfigDaRegua, PessoaDaRegua, PostoDaRegua } from './regua/tipos'
import type { ConvencaoDaBiblioteca } from './tipos'

export interface FontesDosPisos {
  config: ConfigDaRegua
  competencia: Mes
  convencoes: Biblioteca
  empresas: readonly Pick<Empresa, 'id' | 'cnpj'>[]
}

export interface PisoDaPessoa {
  centavos: number
  convencaoNome: string
}

/** Pelo nome do cargo na tabela; sem ele, pela função que o sistema entende do cargo. */
export function pisoNaConvencao(
  { config, competencia }: Pick<FontesDosPisos, 'config' | 'competencia'>,
  cargo: string,
  convencao: ConvencaoDaBiblioteca | null,
) {
  // Null here lets pisoDaPessoa move on to its next source through `??`.
  if (!convencao) return null
  // A tabela pode trazer o cargo por um nome que ele já teve aqui.
  const [piso] = [cargo, ...nomesDoCargo(funcaoPeloNome(config.cargos), cargo)].flatMap(nome => {
    const funcao = funcaoDoCargo(nome, config.enquadramentoDeCargos)?.funcao
    // A row without aPartirDe counts as already started. The limit is the last day of the month:
    // for 2026-04, a row starting 2026-04-15 is a candidate and one starting 2026-05-01 is not.
    const daFuncao = (convencao.pisos ?? [])
      .filter(piso => piso.funcao === funcao && (piso.aPartirDe ?? '') <= ultimoDiaDoMes(competencia))
      .sort((a, b) => compararTexto(b.aPartirDe, a.aPartirDe))
    // Order decides the result, because only the first element is kept: the current job name comes
    // before its other names, and within each name the rows found by name come before those found
    // by function.
    return [...pisosDoCargo({ nome }, [convencao]), ...daFuncao]
  })
  return piso ? { centavos: piso.centavos, convencaoNome: convencao.nome } : null
}

/** O acordo da empresa, a que o posto escolheu, a do município, a do estado. Entre duas não se escolhe. */
function convencaoDoLugar(fontes: FontesDosPisos, { cargo, empresaId }: PessoaDaRegua, posto: PostoDaRegua | null) {
  const { config, competencia, convencoes, empresas } = fontes
  const { categoria } = categoriaSindicalDoCargo(cargo, config)
  if (!categoria) return null
  // The `|| []` makes flatMap drop other companies and blank documents, so the set holds just the
  // CNPJ of the person's own company, or nothing.
  const cnpjs = new Set(empresas.flatMap(({ id, cnpj }) => (id === empresaId && limparDocumento(cnpj)) || []))
  const doEstado = convencoesVigentes(convencoes, `${competencia}-01`, cnpjs).filter(
    convencao => convencao.categoria === categoria && convencao.uf === posto?.uf,
  )
  const noMunicipio = ({ municipios }: ConvencaoDaBiblioteca) =>
    municipios?.some(nome => chaveDoNome(nome) === chaveDoNome(posto?.municipio))
  const noEstado = ({ municipios }: ConvencaoDaBiblioteca) => !municipios?.length
  // The lists go from the most specific to the widest, and the first one that isn't empty decides
  // alone.
  const candidatas = [
    doEstado.filter(convencao => convencao.tipo === 'act' && (noMunicipio(convencao) || noEstado(convencao))),
    doEstado.filter(({ id }) => id === posto?.convencoes?.[categoria]),
    doEstado.filter(noMunicipio),
    doEstado.filter(noEstado),
  ].find(lista => lista.length)
  // A tie doesn't fall through to a wider list: two municipal agreements give null even when the
  // state has a single one.
  return candidatas?.length === 1 ? candidatas[0]! : null
}

/**
 * The base salary counts as a floor only when its origin points to an agreement; a salary typed by
 * hand, or one of zero, gives null.
 */
function pisoPuxadoPeloCargo({ cargos }: ConfigDaRegua, cargo: string): PisoDaPessoa | null {
  const { origem, salarioBaseCentavos } = funcaoPeloNome(cargos)(cargo) ?? {}
  return origem?.convencaoId && salarioBaseCentavos
    ? { centavos: salarioBaseCentavos, convencaoNome: origem.convencaoNome }
    : null
}

const HORAS_DO_PISO = 44

/** Que parte do piso do cargo, ou do salário mínimo, é o de alguém; nenhuma, para o aprendiz, que segue a hora do mínimo. */
export function parteDoPiso({ vinculo }: Pick<Funcionario, 'vinculo'>, horasPorSemana: number | null): number {
  // Zero is a signal, not an amount: pisoDaPessoa turns it into "no floor".
  if (ehAprendiz({ vinculo })) return 0
  return ehTempoParcial(horasPorSemana) ? horasPorSemana / HORAS_DO_PISO : 1
}

/** A tabela do instrumento da pessoa; quando a régua não dá nenhuma, vale a conta de antes da chave. */
export function pisoDaPessoa(
  fontes: FontesDosPisos,
  pessoa: PessoaDaRegua,
  posto: PostoDaRegua | null,
  emVigor: ClausulasEmVigor | null,
  parte: number,
): PisoDaPessoa | null {
  const cargo = pessoa.cargo ?? ''
  const daRegua = daBiblioteca(fontes.convencoes, emVigor?.clausulas.bibliotecaConvencaoId)
  // Once the clauses give a table its answer is final. If it has no row for the job the person has
  // no floor, and the place and the job's own salary aren't tried.
  const piso = daRegua
    ? pisoNaConvencao(fontes, cargo, daRegua)
    : (pisoNaConvencao(fontes, cargo, convencaoDoLugar(fontes, pessoa, posto)) ??
      pisoPuxadoPeloCargo(fontes.config, cargo))
  // Rounds to whole cents after scaling: 150001 cents at 22/44 is 75000.5, kept as 75001.
  return piso && parte ? { ...piso, centavos: Math.round(piso.centavos * parte) } : null
}

interface PessoaComSalario extends PessoaDaRegua, Pick<Funcionario, 'vinculo'> {
  salarioCentavos: number
  posto: PostoDaRegua | null
  horasPorSemana: number | null
}

/** Quem ganha menos que o piso da sua convenção. */
export function pisosDaFolha<P extends PessoaComSalario>(
  pessoas: readonly P[],
  fontes: FontesDosPisos & { regua: ReguaSindical | null },
) {
  const { config, regua, convencoes } = fontes
  const data = `${fontes.competencia}-01`
  const lembrar = criarMemoria<PisoDaPessoa | null>()
  const abaixo = pessoas.flatMap(pessoa => {
    const { posto, salarioCentavos } = pessoa
    const parte = parteDoPiso(pessoa, pessoa.horasPorSemana)
    // The part belongs in the key because the remembered floor is already scaled; without it, a
    // part-time and a full-time colleague in the same case would share one amount.
    const piso = lembrar(`${casoNaRegua(pessoa, posto?.id, data)}\n${parte}`, () => {
      const emVigor = clausulasDaPessoaNaData({ config, regua, pessoa, posto, data, convencoes })
      return pisoDaPessoa(fontes, pessoa, posto, emVigor, parte)
    })
    // A salary of zero is left out rather than reported, and one equal to the floor is not below
    // it.
    return piso && salarioCentavos > 0 && salarioCentavos < piso.centavos
      ? { ...pessoa, pisoCentavos: piso.centavos }
      : []
  })
  return { abaixo }
}
