/*
 * Reads a person's data from the ficha into the flat shape the events use, and checks that shape.
 * dadosPessoaisDaEntrada only cleans and converts, leaving gaps as empty strings, so that
 * conferirDadosPessoais can later report them. Problems that stop the event go through impede, and
 * those where it can still go out, with a value left out or presumed, go through atencao. The day
 * passed to the checks is that of the event, because some rules begin on a given date.
 */
import { grausDeInstrucao } from '@/cadastro/dominios'
import type { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { DependenteDoEsocial, EsocialDaFicha, Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { semMascaraDeTelefone } from '@/data/texto/telefone'
import { cortarTexto } from '../montagem/campos'
import { localDaCorrecao } from '../montagem/local'
import { limparTexto } from '../montagem/textoDoCampo'

/**
 * Also the value montarS2205 writes when the nationality is blank.
 */
export const BRASIL = '105'
export const FORMA_DO_ESTADO_CIVIL = /^[1-5]$/
const FORMA_DO_PAIS = /^\d{3}$/

type Textos<Campo extends string> = Record<Campo, string>

export interface DadosPessoais
  extends Textos<
    'cpf' | 'nome' | 'nmSoc' | 'sexo' | 'racaCor' | 'estCiv' | 'grauInstr' | 'dtNascto' | 'paisNascto' | 'paisNac'
  > {
  /**
   * Null when the ficha has neither street nor CEP, so that the check gives one message for the
   * whole address.
   */
  endereco: Textos<'logradouro' | 'numero' | 'complemento' | 'bairro' | 'cep' | 'codMunic' | 'uf'> | null
  deficiencia: NonNullable<EsocialDaFicha['deficiencia']>
  dependentes: DependenteDoEsocial[]
  contato: Textos<'telefone' | 'email'>
}

/**
 * The position gives the code, counting from 1, so reordering this list changes what is declared.
 */
const ESTADOS_CIVIS = [/^solteir/, /^casad/, /^divorciad/, /^separad/, /^viuv/]

/** O leiaute não tem a união estável, que não muda o estado civil: a pessoa vai sem ele. O que não se conhece fica como veio. */
function codigoDoEstadoCivil(texto: unknown): string {
  const limpo = normalizarTexto(texto).trim()
  if (limpo.startsWith('uniao')) return ''
  // "Casado" matches at index 1 and becomes "2". With no match findIndex gives -1, the sum is 0
  // and the text itself stays, so a ficha that already holds "3" keeps "3", and unknown words
  // remain for conferirDadosPessoais to warn about.
  return String(ESTADOS_CIVIS.findIndex(forma => forma.test(limpo)) + 1 || limpo)
}

export function dadosPessoaisDaEntrada(ficha: Funcionario): DadosPessoais {
  const { esocial = {} } = ficha
  // CEP and municipality are reduced to digits here because the checks count their length:
  // "12345-678" becomes eight digits.
  const endereco = {
    logradouro: cortarTexto(ficha.logradouro),
    numero: cortarTexto(ficha.numero),
    complemento: cortarTexto(ficha.complemento),
    bairro: cortarTexto(ficha.bairro),
    cep: soDigitos(ficha.cep),
    codMunic: soDigitos(esocial.codMunicEndereco),
    uf: cortarTexto(ficha.uf).toUpperCase(),
  }
  // Disability marks that are not truthy are dropped, so an empty object means none was marked.
  // The contact number is tel, with celular used only when tel is empty.
  return {
    cpf: soDigitos(ficha.cpf),
    nome: cortarTexto(ficha.nome),
    nmSoc: cortarTexto(esocial.nmSoc),
    sexo: cortarTexto(esocial.sexo),
    racaCor: cortarTexto(esocial.racaCor),
    estCiv: codigoDoEstadoCivil(ficha.estadoCivil),
    grauInstr: cortarTexto(esocial.grauInstr),
    dtNascto: cortarTexto(ficha.dataNasc),
    paisNascto: cortarTexto(esocial.paisNascto),
    paisNac: cortarTexto(esocial.paisNac),
    endereco: endereco.logradouro || endereco.cep ? endereco : null,
    deficiencia: Object.fromEntries(Object.entries(esocial.deficiencia ?? {}).filter(([, marca]) => marca)),
    dependentes: esocial.dependentes ?? [],
    contato: { telefone: semMascaraDeTelefone(ficha.tel || ficha.celular), email: cortarTexto(ficha.email) },
  }
}

/**
 * Same shape for blocks and warnings: key without the "pessoa." prefix, field of the ficha, and
 * message.
 */
type Acusar = (chave: string, campo: string, frase: string) => void

function conferirEndereco(endereco: DadosPessoais['endereco'], impede: Acusar): void {
  // Returns early so that a missing address is not followed by a complaint for each of its parts.
  if (!endereco) {
    impede('endereco', 'endereco', 'Sem endereço — o eSocial exige logradouro, número, CEP, município e UF.')
    return
  }
  const { logradouro, cep, codMunic, uf } = endereco
  if (!limparTexto(logradouro)) impede('endereco.logradouro', 'endereco', 'Falta o logradouro (rua) do endereço.')
  if (cep.length !== 8) impede('endereco.cep', 'endereco', 'O CEP do endereço não tem 8 dígitos.')
  if (codMunic.length !== 7)
    impede(
      'endereco.municipio',
      'esocial.codMunicEndereco',
      'Falta o código do município (IBGE) do endereço — confirme o CEP na ficha, que ela preenche sozinha.',
    )
  // The state was put in upper case when the entry was built, so lower case in the ficha does not
  // fail here.
  if (!/^[A-Z]{2}$/.test(uf)) impede('endereco.uf', 'endereco', 'Falta a UF do endereço.')
}

function conferirDependentes(dependentes: readonly (DependenteDoEsocial | null)[], impede: Acusar): void {
  for (const [i, dependente] of dependentes.entries()) {
    // A null in the list is treated as an empty dependent and reported as incomplete instead of
    // breaking the loop.
    const { nome, tpDep = '', dtNascto, cpf } = dependente ?? {}
    // The CPF is looked at only once name, type and birth date are in order, and a blank one is
    // accepted. The number in the message counts from 1, as a reader of the list would.
    if (!limparTexto(nome) || !/^\d{2}$/.test(tpDep) || !ehDiaIso(dtNascto))
      impede('dependente', 'esocial.dependentes', `O dependente nº ${i + 1} está incompleto (nome, tipo e nascimento).`)
    else if (cpf && !cpfValido(cpf))
      impede(
        'dependente.cpf',
        'esocial.dependentes',
        `O CPF do dependente ${nome} não é válido (o governo confere na Receita desde 23/11/2026).`,
      )
  }
}

function conferirNascimento({ paisNac, paisNascto, dtNascto }: DadosPessoais, impede: Acusar, atencao: Acusar): void {
  const pais = 'esocial.paisNac'
  // Blank is left to the next test, which warns. A malformed code such as "10" is blocked here and
  // again below, since it also differs from BRASIL.
  if (paisNac && !FORMA_DO_PAIS.test(paisNac))
    impede('paisNac', pais, 'O país de nacionalidade não está no código do eSocial (Tabela 06, 3 dígitos).')
  // One blank of the two is enough for the warning, which does not stop the event.
  if (!paisNac || !paisNascto)
    atencao(
      'pais.presumido',
      pais,
      'O país de nascimento/nacionalidade não está na ficha: vai como Brasil — se a pessoa for estrangeira, preencha antes de mandar.',
    )
  if (paisNac && paisNac !== BRASIL)
    impede(
      'imigrante',
      pais,
      'Trabalhador estrangeiro: o eSocial pede as informações de imigrante, que o sistema ainda não coleta — declare pelo portal.',
    )
  // A missing date and an unusable one have separate messages; the second quotes what the ficha
  // holds. The lower bound works as a string comparison because ehDiaIso was tested before it.
  if (!dtNascto) impede('dtNascto', 'dataNasc', 'Sem data de nascimento.')
  else if (!ehDiaIso(dtNascto) || dtNascto < '1890-01-01')
    impede('dtNascto', 'dataNasc', `A data de nascimento da ficha não é um dia válido ("${dtNascto}").`)
  if (paisNascto && !FORMA_DO_PAIS.test(paisNascto))
    impede('paisNascto', 'esocial.paisNascto', 'O país de nascimento não está no código do eSocial (Tabela 06).')
}

function conferirNome(nome: string, impede: Acusar, atencao: Acusar): void {
  // Length is measured on the cleaned text, the one that would be sent: a name of exactly 70
  // characters passes, and one made up of symbols alone may count as missing.
  const limpo = limparTexto(nome)
  if (limpo.length < 2) impede('nome', 'nome', 'Sem nome.')
  else if (limpo.length > 70)
    impede('nome', 'nome', 'O nome tem mais de 70 letras — o eSocial não aceita; abrevie um sobrenome do meio.')
  else if (limpo.replace(/\s/g, '') !== nome.replace(/\s/g, ''))
    atencao(
      'nome.caracteres',
      'nome',
      'O nome tem caractere que o eSocial não aceita (emoji ou símbolo) — vai sem ele.',
    )
}

/**
 * Shared with montarS2206, so that both events explain a bad CPF in the same words.
 */
export const fraseDoCpfInvalido = (cpf: unknown): string =>
  soDigitos(cpf) ? 'O CPF cadastrado não é válido — confira os dígitos.' : 'Sem CPF.'

export function conferirDadosPessoais(
  coletor: ColetorDePendencias,
  dados: DadosPessoais | null | undefined,
  funcionarioId: string,
  dia: Dia,
): void {
  // A null field points at the ficha as a whole, for a problem that belongs to no single field.
  const naFicha = (campo: string | null) => localDaCorrecao.ficha(funcionarioId, campo)
  const impede: Acusar = (chave, campo, frase) => coletor.impede(`pessoa.${chave}`, frase, naFicha(campo))
  const atencao: Acusar = (chave, campo, frase) => coletor.atencao(`pessoa.${chave}`, frase, naFicha(campo))
  // Stops here, since the checks below read properties of dados.
  if (!dados) {
    coletor.impede('pessoa.dados', 'Os dados pessoais não chegaram ao montador.', naFicha(null))
    return
  }
  const { cpf, sexo, racaCor, grauInstr, estCiv } = dados
  if (!cpfValido(cpf)) impede('cpf', 'cpf', fraseDoCpfInvalido(cpf))
  conferirNome(dados.nome, impede, atencao)
  if (sexo !== 'M' && sexo !== 'F') impede('sexo', 'esocial.sexo', 'Falta o sexo (dado exigido pelo eSocial).')
  // Code 6 has the right form but depends on the day: accepted for an event dated 2024-04-21,
  // blocked from 2024-04-22 on.
  if (!/^[1-6]$/.test(racaCor)) impede('racaCor', 'esocial.racaCor', 'Falta a raça/cor (autodeclarada pela pessoa).')
  else if (racaCor === '6' && dia >= '2024-04-22')
    impede(
      'racaCor',
      'esocial.racaCor',
      'Desde 22/04/2024 o eSocial não aceita "não informado" em raça/cor — pergunte à pessoa.',
    )
  if (!grausDeInstrucao.some(({ codigo }) => codigo === grauInstr))
    impede('grauInstr', 'esocial.grauInstr', 'Falta o grau de instrução.')
  // Blank raises nothing, which is how a stable union, emptied by codigoDoEstadoCivil, passes
  // silently.
  if (estCiv && !FORMA_DO_ESTADO_CIVIL.test(estCiv))
    atencao('estCiv', 'estadoCivil', 'O estado civil da ficha não foi reconhecido — vai sem ele.')
  conferirNascimento(dados, impede, atencao)
  conferirEndereco(dados.endereco, impede)
  conferirDependentes(dados.dependentes, impede)
}
