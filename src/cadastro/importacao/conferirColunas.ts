import { avisoDoMesAntesDoDia } from '@/data/planilha/mesAntesDoDia'
import { paraComparar } from '@/data/texto/basico'
import { procurarCargo } from '../cargos'
import { diferencasARegistrar } from '../contrato/coerencia'
import type { Cargo, Empresa, Funcionario } from '../tipos'
import { rotuloDoVinculo } from '../vinculo'
import { DE_DATA } from './adivinharCampo'
import {
  CAMPOS_DA_PLANILHA,
  type CampoDaPlanilha,
  celulaConfere,
  numerosDoCpf,
  valorDaCelula,
} from './camposDaPlanilha'
import { classificarNome } from './faxinaCadastro'
import { fichasPorCpf, type LinhaLida, lerLinha } from './fichaDaLinha'
import type { ColunaDaPlanilha, PlanilhaDePessoas } from './lerPlanilha'
import { type ListasDaOrganizacao, lerEmpresas, lerOrganizacao } from './organizacaoDaPlanilha'
import { lerQuemJaSaiu } from './quemJaSaiu'
import { porQueNaoMudaOContrato, semOContratoQueAcabou } from './quemJaTemFicha'

/** O que impede de importar com as colunas assim; nada, quando elas servem. */
export function conferirColunas(colunas: readonly ColunaDaPlanilha[]): string | undefined {
  const vistos = new Set<string>()
  for (const { campo } of colunas) {
    if (campo === 'ignorar') continue
    if (vistos.has(campo)) return `Duas colunas trazem “${CAMPOS_DA_PLANILHA[campo].rotulo}”: deixe só uma.`
    vistos.add(campo)
  }
  return vistos.has('nome') ? undefined : 'Diga qual coluna traz o nome das pessoas.'
}

/** Os valores que a ficha não vai entender, ou que parecem errados. */
export function celulasComProblema(
  { campo, indice }: ColunaDaPlanilha,
  linhas: readonly (readonly string[])[],
): string[] {
  if (campo === 'ignorar') return []
  return linhas.flatMap(linha => {
    const celula = linha[indice] ?? ''
    return celula === '' || celulaConfere(campo, celula) ? [] : [celula]
  })
}

export const avisoDasDatas = ({ campo, indice }: ColunaDaPlanilha, linhas: readonly (readonly string[])[]) =>
  DE_DATA.has(campo) ? avisoDoMesAntesDoDia(linhas.map(linha => linha[indice])) : null

/** O que foi feito de cada valor da linha que a ficha não entende, ou que parece errado. */
export function ressalvasDaLinha(
  colunas: readonly ColunaDaPlanilha[],
  celulas: readonly string[],
  gravado: Partial<Funcionario>,
): string[] {
  const noLugarDele: Partial<Record<CampoDaPlanilha, string>> = {
    ...(gravado.salarioCentavos && { salario: 'entrou o do cargo' }),
    ...(gravado.vinculo && { vinculo: `entrou como ${rotuloDoVinculo(gravado.vinculo)}` }),
  }
  return colunas.flatMap(({ campo, indice }) => {
    const celula = celulas[indice] ?? ''
    if (campo === 'ignorar' || celula === '' || celulaConfere(campo, celula)) return []
    const qual = `${CAMPOS_DA_PLANILHA[campo].rotulo} “${celula}”`
    if (valorDaCelula(campo, celula)) return [`${qual} não é válido, e entrou assim`]
    return [`${qual} não se entende: ${noLugarDele[campo] ?? 'não entrou'}`]
  })
}

/** O que a importação lê de cada pessoa: só a primeira linha dela, e nenhuma de quem já saiu. */
function lerQuemEntra(
  { colunas, linhas }: Pick<PlanilhaDePessoas, 'colunas' | 'linhas'>,
  porCpf: ReadonlyMap<string, Funcionario>,
  campos: readonly CampoDaPlanilha[],
): { lida: LinhaLida; cpf: string }[] {
  const aLer = colunas.filter(({ campo }) => campo !== 'ignorar' && campos.includes(campo))
  const porQueJaSaiu = lerQuemJaSaiu({ colunas, linhas }, porCpf)
  const vistos = new Set<string>()
  return linhas.flatMap(celulas => {
    const lida = lerLinha(aLer, celulas)
    const cpf = numerosDoCpf(lida.cpf)
    if (classificarNome(lida.nome) || porQueJaSaiu(celulas) || vistos.has(cpf)) return []
    if (cpf) vistos.add(cpf)
    return { lida, cpf }
  })
}

export interface PreviaDaImportacao {
  novas: number
  noCadastro: number
  /** As que a planilha traz e ainda não há: um nome escrito de outro modo faria delas uma segunda. */
  empresasNovas: string[]
  /** O mesmo dos cargos e setores que não estão nas listas da empresa. */
  cargosNovos: string[]
  setoresNovos: string[]
  /** Das novas, as que entram de novo cada vez que a planilha for importada. */
  semCpf: number
}

interface CadastroAConferir {
  fichas: readonly Funcionario[]
  empresas: readonly Empresa[]
  listas: ListasDaOrganizacao
}

export function preverImportacao(
  planilha: Pick<PlanilhaDePessoas, 'colunas' | 'linhas'>,
  { fichas, empresas, listas }: CadastroAConferir,
  atualizar = false,
): PreviaDaImportacao {
  const porCpf = fichasPorCpf(fichas)
  const { achar } = lerEmpresas(empresas)
  const organizacao = lerOrganizacao(listas)
  const porCriar = new Map<string, string>()
  const previa = { novas: 0, noCadastro: 0, semCpf: 0 }
  for (const { lida, cpf } of lerQuemEntra(planilha, porCpf, ['nome', 'cpf', 'empresa', 'cargo', 'setor'])) {
    const { empresa, cargo, setor } = lida
    if (!cpf) previa.semCpf++
    const ficha = porCpf.get(cpf)
    if (ficha) previa.noCadastro++
    else previa.novas++
    organizacao.lembrar(cargo, setor)
    const ganhaEmpresa = !ficha || (atualizar && !ficha.empresaId && !porQueNaoMudaOContrato(ficha))
    if (ganhaEmpresa && empresa && !achar(empresa) && !porCriar.has(paraComparar(empresa)))
      porCriar.set(paraComparar(empresa), empresa)
  }
  return {
    ...previa,
    empresasNovas: [...porCriar.values()],
    cargosNovos: organizacao.cargosNovos.map(({ nome }) => nome),
    setoresNovos: organizacao.setoresNovos,
  }
}

/** De quantas pessoas que estão no cadastro a planilha traz outro salário ou outro cargo. */
export function contarContratosDiferentes(
  planilha: Pick<PlanilhaDePessoas, 'colunas' | 'linhas'>,
  fichas: readonly Funcionario[],
  cargos: readonly Cargo[],
): number {
  const porCpf = fichasPorCpf(fichas)
  const cargoDe = procurarCargo(cargos)
  const doContrato = ['nome', 'cpf', 'admissao', 'matricula', 'cargo', 'salario'] as const
  return lerQuemEntra(planilha, porCpf, doContrato).filter(({ lida, cpf }) => {
    const ficha = porCpf.get(cpf)
    if (!ficha || porQueNaoMudaOContrato(ficha)) return false
    const { cargo, salario } = semOContratoQueAcabou(lida, ficha).linha
    const proposta = {
      ...(cargo && { cargo: cargoDe(cargo)?.nome ?? cargo }),
      ...(salario && { salarioCentavos: salario }),
    }
    return diferencasARegistrar(ficha, proposta).length > 0
  }).length
}
