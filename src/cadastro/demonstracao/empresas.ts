/*
 * Creates the two example companies and the table of cargos that the rest of the demonstration
 * relies on. A private builder completes the few details that set each company apart with shared
 * defaults, drawn numbers and the charges of its tax regime. The cargos are computed once, on
 * load, by joining the default parameters with a code and a salary. The company ids double as keys
 * elsewhere, so they are exported as constants.
 */
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { cnpjDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { ENCARGOS_POR_REGIME, NOMES_DOS_REGIMES } from '../empresas/encargos'
import { PARAMETROS_DO_DP_PADRAO } from '../parametros/padrao'
import type { Cargo, Empresa } from '../tipos'

export const VIGILANCIA = 'empresa-vigilancia'
export const SERVICOS = 'empresa-servicos'

/** Onde fica quem não tem posto. */
export const PRACA = { uf: 'RJ', municipio: 'Rio de Janeiro' }

/**
 * `hoje` affects nothing but the eSocial dates: the start of validity lies 72 months back, cut to
 * year and month, and the opening date 150 months back.
 */
function empresa(
  id: string,
  hoje: Dia,
  propria: Pick<Empresa, 'nome' | 'nomeFantasia' | 'apelido' | 'cor' | 'cnaePreponderante' | 'fap' | 'fiscal'> & {
    regimeTributario: keyof typeof NOMES_DOS_REGIMES
    logradouro: string
    numero: string
    bairro: string
    cep: string
    correio: string
  },
): Empresa {
  // The generator is created from the company id. The CNPJ is drawn before the telephone, and
  // swapping the two draws would change both values.
  const sorteio = criarSorteio(id)
  // The address parts and `correio` are taken out because the spread below should copy nothing but
  // fields of `Empresa`; they come back already assembled in `endereco`, `enderecoPartes` and
  // `emailContato`.
  const { logradouro, numero, bairro, cep, correio, ...campos } = propria
  const cnpj = cnpjDeExemplo(sorteio)
  // Two lookups in a row: the short key, such as 'presumido', gives the regime's name, and that
  // name is the key into `ENCARGOS_POR_REGIME`.
  const regime = NOMES_DOS_REGIMES[campos.regimeTributario]
  return {
    id,
    ...campos,
    cnpj,
    endereco: `${logradouro}, ${numero} - ${bairro}, Rio de Janeiro - RJ, ${cep}`,
    enderecoPartes: {
      cep: cep.replace('-', ''),
      logradouro,
      numero,
      complemento: '',
      bairro,
      municipio: 'Rio de Janeiro',
      uf: 'RJ',
      ibge: '3304557',
    },
    logoDataUrl: '',
    ativo: true,
    telefone: telefoneDeExemplo(sorteio),
    emailContato: `${correio}@example.com`,
    chavePix: cnpj,
    pixCidade: 'Rio de Janeiro',
    issPct: 5,
    encargos: { regime, ...ENCARGOS_POR_REGIME[regime] },
    retencoes: { inssPct: 11, issPct: 5, issRetido: true },
    esocial: {
      iniValid: somarMeses(hoje, -72).slice(0, 7),
      dataAbertura: somarMeses(hoje, -150),
      dataBasePadrao: 3,
      classTrib: '99',
      natJurid: '2062',
      indCoop: '0',
      indConstr: '0',
      indDesFolha: '0',
      indOptRegEletron: '1',
      fpas: '515',
      codTercs: '0115',
    },
  }
}

export const empresasDeExemplo = (hoje: Dia): Empresa[] => [
  empresa(VIGILANCIA, hoje, {
    nome: 'Atalaia do Porto Vigilância Patrimonial Ltda.',
    nomeFantasia: 'Atalaia Vigilância',
    apelido: 'Vigilância',
    cor: '#1d4ed8',
    cnaePreponderante: '8011101',
    fap: 1.1234,
    regimeTributario: 'presumido',
    fiscal: { provedor: 'simulado', ambiente: 'homologacao', municipioIbge: '3304557', serieDps: '1' },
    logradouro: 'Rua do Mirante',
    numero: '480',
    bairro: 'São Cristóvão',
    cep: '20920-040',
    correio: 'contato.vigilancia',
  }),
  empresa(SERVICOS, hoje, {
    nome: 'Maré Clara Serviços de Limpeza e Portaria Ltda.',
    nomeFantasia: 'Maré Clara Serviços',
    apelido: 'Serviços',
    cor: '#0f766e',
    cnaePreponderante: '8121400',
    fap: 0.8765,
    regimeTributario: 'real',
    logradouro: 'Rua do Mirante',
    numero: '482',
    bairro: 'São Cristóvão',
    cep: '20920-040',
    correio: 'contato.servicos',
  }),
]

/**
 * Taken from the default parameters, so the tables typed with it follow the names declared there.
 */
type NomeDoCargo = (typeof PARAMETROS_DO_DP_PADRAO.cargos)[number]['nome']

/**
 * Salaries are whole cents: 212_540 is R$ 2.125,40.
 */
const CBO_E_SALARIO: Record<NomeDoCargo, [cbo: string, salarioBaseCentavos: number]> = {
  Vigilante: ['517330', 212_540],
  'Auxiliar de Serviços Gerais (ASG)': ['514320', 162_190],
  Vigia: ['517420', 168_350],
  Porteiro: ['517410', 178_420],
  'Controlador de Acesso': ['517415', 181_660],
  'Bombeiro Civil': ['517110', 246_780],
  Supervisor: ['510310', 342_000],
  Coordenador: ['410105', 489_000],
  'Assistente Administrativo': ['411010', 228_000],
  Recepcionista: ['422105', 184_300],
}

/**
 * Keeps the order and the fields of the default cargos. A cargo without a row in `CBO_E_SALARIO`
 * would make the destructuring throw while the module loads.
 */
export const CARGOS: readonly Cargo[] = PARAMETROS_DO_DP_PADRAO.cargos.map(cargo => {
  const [cbo, salarioBaseCentavos] = CBO_E_SALARIO[cargo.nome]
  // Vigilante não entra na base da cota: a função pede 21 anos e curso próprio.
  return { ...cargo, cbo, salarioBaseCentavos, contaNaCota: cargo.nome !== 'Vigilante' }
})

/** O vigilante, pela CLT; o bombeiro civil, pela lei da profissão. */
export const COM_PERICULOSIDADE: ReadonlySet<string> = new Set<NomeDoCargo>(['Vigilante', 'Bombeiro Civil'])

/**
 * The office sectors in `pessoas.ts` repeat some of these names as plain text, so a rename here
 * has to be made there as well.
 */
export const DEPARTAMENTOS = [
  'BASE ADM',
  'DEPARTAMENTO PESSOAL',
  'FINANCEIRO',
  'OPERAÇÕES',
  'ALMOXARIFADO',
  'COMERCIAL',
  'RESERVA TÉCNICA',
]
