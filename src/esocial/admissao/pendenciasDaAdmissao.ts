/*
 * Tells what stands in the way of an admission, by two separate routes. One assembles the S-2200
 * as a trial and returns what the assembly complains of; the other tests single fields of the
 * ficha, or of the empresa, and pairs each gap with the screen where it is filled. The field
 * checks share one table format, in which a missing item either blocks or only warns, and
 * readiness depends on the blocking ones alone.
 */
import { acharCargo } from '@/cadastro/cargos'
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { ColetorDePendencias, type PendenciaDoEvento, pendenciasEmOrdem } from '@/cadastro/esocial/pendencia'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Cargo, Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido, pisValido } from '@/data/texto/documento'
import { temFormaDeCnpj } from '../montagem/campos'
import { contextoDeEnsaio } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { pendenciasDaMontagem } from '../montagem/resultado'
import { enquadramentoDaPessoa } from './categoria'
import { type CadastroDoContrato, matriculaNoEsocial } from './contrato'
import { fraseDoCpfInvalido } from './dadosPessoais'
import { entradaDaAdmissao } from './entradaDaAdmissao'
import { montarS2200 } from './montarS2200'

/** O que seguraria a admissão da pessoa, sabido antes de gerar: o evento é montado em ensaio. */
export function pendenciasDaAdmissaoNoEsocial(
  ficha: Funcionario,
  {
    hoje = diaDeHoje(),
    ambiente,
    ...cadastro
  }: CadastroDoContrato & { hoje?: Dia; ambiente?: AmbienteDoEsocial | null },
): PendenciaDoEvento[] {
  const { empresa, lotacoes = [] } = cadastro
  // An empty list here means the S-2200 does not apply, not that the ficha is complete: the person
  // falls under another event, or is not active on the given day.
  if (enquadramentoDaPessoa(ficha, lotacoes).enq.evento !== 'S-2200' || !estaAtivaEm(ficha, hoje)) return []
  const coletor = new ColetorDePendencias({ funcionarioId: ficha.id, empresaId: empresa?.id })
  const contexto = contextoDeEnsaio(empresa, hoje)
  // Three cases, in this order. Without a contexto no trial can be assembled, so the CNPJ is the
  // only thing reported. The trial runs for everyone else, except a person marked
  // admissaoNoGoverno in producao; with ambiente null or omitted, the mark does not stop it. For
  // that exception nothing will be sent, so only the matrícula known to the eSocial is asked for.
  if (!contexto)
    coletor.impede(
      'empresa.cnpj',
      'A empresa desta pessoa está sem CNPJ válido.',
      localDaCorrecao.empresa(empresa?.id, 'cnpj'),
    )
  else if (!ficha.esocial?.admissaoNoGoverno || ambiente !== 'producao')
    return pendenciasEmOrdem(pendenciasDaMontagem(montarS2200(entradaDaAdmissao(ficha, cadastro), contexto)))
  else if (!matriculaNoEsocial(ficha))
    coletor.impede(
      'contrato.matricula',
      'Falta a matrícula com que a pessoa está no eSocial (a do sistema anterior).',
      localDaCorrecao.ficha(ficha.id, 'esocial.matriculaNoEsocial'),
    )
  // The trial has already returned by itself, so this list holds at most one item, and is empty
  // when a person already in the government has the matrícula.
  return coletor.lista
}

/** O que falta num cadastro, com o caminho até a tela onde se corrige. */
export interface PendenciaDoCadastro {
  /**
   * Short key, also matched against SO_AVISAM to decide the gravidade.
   */
  campo: string
  oQueFalta: string
  gravidade: PendenciaDoEvento['gravidade']
  onde: string
}

const IDENTIFICACAO = 'Ficha → Identificação'
const PESSOAIS = 'Ficha → Dados Pessoais'
const CONTRATO = 'Ficha → Contrato & Banco'
const CARGOS = 'Administração → Cargos, Setores & Grupos (Cargos e salário base)'
const EMPRESAS = 'Administração → Empresas'

/** O evento não leva o PIS nem o nome da mãe: quem está no primeiro emprego ainda não tem um, e admite-se do mesmo modo. */
const SO_AVISAM = ['pis', 'nomeMae', 'endereco']

/**
 * Each row opens with a condition that is truthy when something is missing. Rows that give false,
 * '', null or undefined drop out, and the others keep the order in which they were written. The
 * gravidade depends on campo alone, so 'endereco' is 'atencao' for the employer as well as for the
 * person.
 */
const faltas = (...lista: [falta: unknown, campo: string, onde: string, oQueFalta: string][]): PendenciaDoCadastro[] =>
  lista
    .filter(([falta]) => falta)
    .map(([, campo, onde, oQueFalta]) => ({
      campo,
      onde,
      oQueFalta,
      gravidade: SO_AVISAM.includes(campo) ? 'atencao' : 'impede',
    }))

/**
 * True for an empty list too. A ficha lacking only the PIS and the mother's name has two
 * pendencias and is still pronto.
 */
const nadaImpede = (pendencias: readonly PendenciaDoCadastro[]) => pendencias.every(uma => uma.gravidade !== 'impede')

export function pendenciasDaAdmissao(
  func: Funcionario,
  cargos: readonly Cargo[] = [],
): { func: Funcionario; pendencias: PendenciaDoCadastro[]; pronto: boolean } {
  const { cpf, pis, cargo } = func
  const naLista = acharCargo(cargos, cargo)
  // Chosen before the PIS is validated, and shown only if it fails: with some digit typed the
  // number is wrong, with none it is absent.
  const doPis = soDigitos(pis)
    ? 'O PIS/NIS não passa na validação do dígito: confira-o.'
    : 'Sem PIS/NIS: a admissão vai pelo CPF.'
  const doCbo = naLista
    ? `O cargo "${cargo}" está cadastrado, mas sem o código CBO.`
    : `O cargo "${cargo}" não está na lista de cargos da empresa, então não tem CBO.`
  // An empty cargo yields only the 'cargo' row, since the 'cbo' condition stops at the empty
  // value; a filled one can yield only 'cbo'. A CBO such as '5173-30' passes because it has
  // digits. Either the CEP or the logradouro is enough to silence 'endereco'.
  const pendencias = faltas(
    [!cpfValido(cpf), 'cpf', IDENTIFICACAO, fraseDoCpfInvalido(cpf)],
    [!pisValido(pis), 'pis', IDENTIFICACAO, doPis],
    [!func.dataNasc, 'dataNasc', PESSOAIS, 'Sem data de nascimento.'],
    [!func.nomeMae, 'nomeMae', PESSOAIS, 'Sem o nome da mãe: a admissão não o leva.'],
    [!func.admissao, 'admissao', CONTRATO, 'Sem data de admissão.'],
    [cargo && !soDigitos(naLista?.cbo), 'cbo', CARGOS, doCbo],
    [!cargo, 'cargo', CONTRATO, 'Sem cargo.'],
    [!func.salarioCentavos, 'salario', CONTRATO, 'Sem salário cadastrado.'],
    [
      !func.cep && !func.logradouro,
      'endereco',
      'Ficha → Endereço',
      'Sem endereço — o S-2200 exige logradouro, número, município e CEP.',
    ],
  )
  return { func, pendencias, pronto: nadaImpede(pendencias) }
}

export function pendenciasDoEmpregador(empresa: Empresa | null | undefined): {
  pendencias: PendenciaDoCadastro[]
  pronta: boolean
} {
  // Without an empresa only the first row remains: the other conditions stop at the null or
  // undefined value.
  const pendencias = faltas(
    [!empresa, 'empresa', EMPRESAS, 'Nenhuma empresa cadastrada. O eSocial começa pelo empregador (S-1000).'],
    [empresa && !temFormaDeCnpj(empresa.cnpj), 'cnpj', EMPRESAS, 'CNPJ ausente ou incompleto.'],
    [empresa && !empresa.endereco, 'endereco', EMPRESAS, 'Sem endereço do estabelecimento (S-1005).'],
  )
  return { pendencias, pronta: nadaImpede(pendencias) }
}
