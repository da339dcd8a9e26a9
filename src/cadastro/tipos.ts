import type { Instante } from '@nuvem/comum/valores'
import type { ExcecaoDeAusencia, ModoDeTransporte } from '@/beneficios/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { ComPassado } from '@/data/passado/passado'
import type { CalendarioDeFaturamento, PreferenciaDeCobranca } from './clientes/preferencias'
import type { JornadaDoContrato, MudancaDeContrato } from './contrato/tipos'

export interface EnderecoEmPartes {
  cep: string
  logradouro: string
  numero: string
  complemento: string
  bairro: string
  municipio: string
  uf: string
  /** Código do município no IBGE, 7 dígitos. */
  ibge: string
}

/** O retrato da última consulta do CNPJ que ficou no formulário. */
export interface FichaDaReceita {
  cnpj: string
  razaoSocial: string
  nomeFantasia: string
  situacao: 'ativa' | 'suspensa' | 'inapta' | 'baixada' | 'nula' | 'desconhecida'
  situacaoDesde: Dia
  matriz: boolean | null
  endereco: EnderecoEmPartes
  telefone: string
  email: string
  cnae: { codigo: string; descricao: string }
  natureza: { codigo: string; descricao: string }
  abertura: Dia
  simples: boolean | null
  mei: boolean | null
  fonte: string
  baseDe: Dia
}

/** O que se digitou na ficha da empresa; o que falta sai da lei. */
export interface EncargosDigitados {
  regime?: string
  inssPatronalPct?: number
  fgtsPct?: number
  provisao13Pct?: number
  provisaoFeriasPct?: number
}

export interface EsocialDaEmpresa {
  iniValid?: Mes
  dataAbertura?: Dia
  /** A empresa já envia ao eSocial por outro sistema. */
  jaNoGoverno?: {
    desde: Mes
    sistemaAnterior?: string
    quemEnvia?: string
    primeiraCompetencia?: Mes
    ideTabRubrAnterior?: string
  }
  cnpjSindicatoPadrao?: string
  planoDeSaude?: { cnpjOperadora: string; registroAns?: string }
  dataBasePadrao?: number
  fapForaDaBase?: string | number | null
  classTrib?: string
  natJurid?: string
  indCoop?: string
  indConstr?: string
  indDesFolha?: string
  indOptRegEletron?: string
  /** Tabela 04 do eSocial: o FPAS e o código de terceiros da lotação. */
  fpas?: string
  codTercs?: string
  filialDe?: string
  inicioNaoPeriodicos?: string
}

/** O que a EFD-Reinf pergunta de quem a entrega. */
export interface PerfilDaReinf {
  /** Uma chave da Tabela 08; sem ela, decide o regime. */
  classTrib?: string
  obrigadaEcd?: boolean
  optanteCprb?: boolean
  /** O primeiro mês escriturado por aqui. */
  inicio?: string
  contato?: { nome?: string; cpf?: string; telefone?: string; email?: string }
}

/** O que se mostra do A1 que está no cofre. Só o servidor o grava; sem ele, a nota fiscal não usa o certificado. */
export interface CertificadoFiscal {
  titular: string
  cnpj: string
  validade: string
}

/** Coleção `empresas`: cada empregadora do grupo. */
export interface Empresa extends ComPassado {
  id: string
  nome: string
  nomeFantasia?: string
  apelido?: string
  cor?: string
  cnpj: string
  endereco?: string
  enderecoPartes?: EnderecoEmPartes
  receita?: FichaDaReceita
  logoDataUrl?: string
  /** Ausente conta como ativa. */
  ativo?: boolean
  telefone?: string
  emailContato?: string
  chavePix?: string
  pixNome?: string
  pixCidade?: string
  regimeTributario?: 'simples' | 'presumido' | 'real'
  simplesPct?: number
  issPct?: number
  anexoSimples?: 'I-III' | 'IV'
  cnaePreponderante?: string
  fap?: number
  encargos?: EncargosDigitados | null
  retencoes?: { inssPct?: number; issPct?: number; issRetido?: boolean; [outra: string]: unknown } | null
  esocial?: EsocialDaEmpresa
  fiscal?: Record<string, unknown>
  certificadoFiscal?: CertificadoFiscal
  reinf?: PerfilDaReinf
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}

export type TipoDeTomador =
  'pj_privada' | 'condominio' | 'orgao_federal' | 'orgao_estadual' | 'orgao_municipal' | 'pessoa_fisica'

export interface EnderecoFiscal {
  cep: string
  logradouro: string
  numero: string
  complemento: string
  bairro: string
  cidade: string
  uf: string
  municipioIbge?: string
}

/** Coleção `clientes`. */
export interface Cliente {
  id: string
  nome: string
  /** CNPJ ou CPF, como digitado. */
  cnpj: string
  tipoPessoa?: 'PJ' | 'PF'
  status?: string
  email?: string
  telefone?: string
  semCobrancaAutomatica?: boolean
  contatoNome?: string
  contatoCargo?: string
  responsavelId?: string
  responsavelNome?: string
  inscricaoMunicipal?: string
  tipoTomador?: TipoDeTomador
  optanteSimples?: boolean
  enderecoFiscal?: EnderecoFiscal
  calendarioFaturamento?: CalendarioDeFaturamento
  cobranca?: Partial<PreferenciaDeCobranca>
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}

export interface ContatoDoCliente {
  email: string
  nome?: string
  cargo?: string
}

export interface ContatosDoSetor {
  contatos: ContatoDoCliente[]
  /** Envios que o setor recebe além dos seus, e os seus que não recebe. */
  incluir?: string[]
  excluir?: string[]
}

/** Coleção `contatos_dos_clientes`; o id é o do cliente. */
export interface ContatosDoCliente {
  id: string
  contatosPorSetor: Record<string, ContatosDoSetor>
  podemAbrirRelatorios?: string[]
  demo?: boolean
}

/** De onde veio o salário base: a convenção, o registro dela e o instante da importação. */
export interface OrigemDoSalario {
  convencaoId: string
  convencaoNome: string
  vigenteDe: Dia | null
  registro: string | null
  em: string
}

export interface Cargo extends ComPassado {
  nome: string
  /** As fichas e os acordos que ainda dizem um destes falam deste cargo. */
  nomesAnteriores?: string[]
  /** Ausente conta como ativo. */
  ativo?: boolean
  cbo?: string
  salarioBaseCentavos?: number
  /** Falso tira o cargo da base da cota de aprendizes. */
  contaNaCota?: boolean
  categoriaSindical?: string
  categoriaDiferenciada?: true
  categoriaPorEmpresa?: Record<string, string>
  origem?: OrigemDoSalario
}

/** Saiu da tabela, mas os meses até `ate` ainda se contam por ele. */
export interface CargoTirado {
  cargo: Cargo
  ate: Dia
}

/** Vale de `desde` até a entrada seguinte. Sem instrumento e sem `voltaARegua`, a pessoa não tem sindicato da categoria. */
export interface ExcecaoDaRegua {
  instrumentoId: string | null
  voltaARegua?: boolean
  desde: Dia
  motivo: string
  por: string | null
  em: string
}

export interface AlteracaoDeSalario {
  cargo: string
  tipo: 'criado' | 'salario' | 'removido'
  de: number | null
  para: number | null
  origem: string
  por: string
  em: string
}

export type SituacaoDaFicha = 'Ativo' | 'Férias' | 'Afastado' | 'Desligado'

export interface DependenteDoEsocial {
  nome: string
  tpDep: string
  dtNascto: Dia
  cpf?: string
}

/** O que o governo pede de cada pessoa. */
export interface EsocialDaFicha {
  nmSoc?: string
  sexo?: 'M' | 'F'
  racaCor?: string
  grauInstr?: string
  paisNascto?: string
  paisNac?: string
  codMunicNascto?: string
  codMunicEndereco?: string
  deficiencia?: {
    fisica?: boolean
    visual?: boolean
    auditiva?: boolean
    mental?: boolean
    intelectual?: boolean
    reabilitado?: boolean
    observacao?: string
  }
  dependentes?: DependenteDoEsocial[]
  dtOpcFGTS?: Dia
  dtBase?: number
  cnpjSindCategProf?: string
  categoria?: string
  clauAssec?: string
  aprendiz?: { indAprend?: '1' | '2'; fimDoContrato?: Dia; [outro: string]: unknown }
  transferencia?: {
    tpAdmissao?: string
    cnpjAnterior?: string
    matriculaAnterior?: string
    dtTransf?: Dia
    observacao?: string
  }
  jornada?: JornadaDoContrato | null
  admissaoNoGoverno?: { recibo?: string; informadoEm?: string; informadoPor?: string }
  matriculaNoEsocial?: string
}

export interface ExcecaoDeBeneficio {
  de: Mes
  ate?: Mes
  motivo: string
  vtValorDiaCentavos?: number
  vrValorDiaCentavos?: number
  vaValorCentavos?: number
  vaUnidade?: 'dia' | 'mes'
  vrCoparticipacaoPct?: number
  vaCoparticipacaoPct?: number
  diasMes?: number
  por?: string
  em?: string
}

export interface AdesaoAOutroBeneficio {
  beneficioId: string
  tipo: string
  de: Mes
  ate: Mes | null
  /** O dia em que a pessoa autorizou por escrito o desconto. */
  autorizadoEm: string | null
  /** No lugar do valor do benefício. */
  valorCentavos?: number | null
  dependentes?: number
  por: string | null
  em: string
}

/** Um desconto que a pessoa autorizou, de todo mês ou em parcelas. */
export interface EmpresaAnterior {
  /** Vazio, de quem saiu dela e foi readmitido noutra. */
  transferenciaId: string
  empresaId: string
  /** O último mês que ela paga. */
  ate: Mes
  ultimoDia: Dia
  /** A que a pessoa lá tinha. */
  matricula?: string
  /** Da matriz a uma filial, ou o contrário: o vínculo é o mesmo. */
  mesmoEmpregador?: boolean
}

export interface DescontoRecorrente {
  id?: string
  descricao: string
  valorCentavos: number
  ativo?: boolean
  inicio?: Mes
  /** Ausente ou zero, todo mês. */
  parcelas?: number
  sindical?: boolean
  autorizadoEm?: Dia
}

export interface TrechoDeVt {
  id: string
  /** A linha ou o serviço. */
  descricao: string
  modo: ModoDeTransporte
  /** Da tabela de tarifas do DP; nulo, a tarifa foi digitada no trecho. */
  tarifaId: string | null
  tarifaCentavos: number
  viagensDia: number
  /** O sistema de cartão escolhido na ficha; ausente, o sistema deriva. */
  cartao?: string | null
}

export interface CartaoDeVt {
  id: string
  operadora: 'riocard' | 'jae' | 'outra'
  operadoraNome?: string
  /** Sem ele, o crédito vai pelo CPF. */
  numero?: string
  inativo?: boolean
  /** Bilhete Único Intermunicipal habilitado. */
  bui?: boolean
  rendaDeclaradaCentavos?: number | null
}

export interface PropostaDeRota {
  trechos: TrechoDeVt[]
  resumo: string
  duracaoMin: number | null
  origem: string
  destino: string
  /** "endereco-mudou" quando o sistema traçou de novo sozinho. */
  motivo: string
  em: string
}

export interface MudancaDoVale {
  em: string
  porNome: string
  valorDiaCentavos: number
  resumo: string
}

/** De casa ao posto: os trechos que o vale paga e os cartões em que se carrega. */
export interface ValeTransporteDaFicha {
  trechos?: TrechoDeVt[]
  /** Dias de vale por mês fixados na ficha, no lugar dos contados. */
  diasMesOverride?: number | null
  rotaResumo?: string | null
  rotaOrigem?: string | null
  rotaDestino?: string | null
  rotaDuracaoMin?: number | null
  rotaCalculadaEm?: string | null
  /** A casa ou o posto mudou depois que a rota foi traçada. */
  rotaDesatualizada?: boolean
  /** Espera alguém aprovar. */
  rotaProposta?: PropostaDeRota | null
  /** Da mais nova para a mais antiga. */
  historico?: MudancaDoVale[]
  cartoes?: CartaoDeVt[]
  rotasPorPosto?: { postoId: string; trechos: TrechoDeVt[]; resumo: string | null; em: string | null }[]
}

export interface TrabalhoRemoto {
  regime: 'hibrido' | 'integral' | ''
  diasDaSemana: number[]
  de: string
  ate: string
  referencia: string
  presencialEm: Dia[]
  por: string | null
  em: string
}

export interface ContratoAnterior {
  admissao: Dia
  desligamentoEm: Dia
  matricula: string
  matriculaNoEsocial?: string
  rescisaoId?: string
  feriasEmAbertoDesde?: Dia
  diasDeFeriasEmAberto?: number
}

/** Coleção `funcionarios`: um documento por pessoa. Dinheiro em centavos; campo vazio é ausente ou "". */
export interface Funcionario extends ComPassado {
  id: string
  nome: string
  matricula?: string
  /** Como digitado; vale pelos 11 dígitos. */
  cpf?: string
  rg?: string
  rgOrgao?: string
  pis?: string
  nomeMae?: string
  nomePai?: string
  dataNasc?: Dia
  estadoCivil?: string
  tel?: string
  celular?: string
  email?: string
  fotoUrl?: string
  tipoSanguineo?: string
  registroDpf?: string
  observacoes?: string

  cep?: string
  logradouro?: string
  numero?: string
  complemento?: string
  bairro?: string
  cidade?: string
  uf?: string

  empresaId?: string
  cargo?: string
  setor?: string
  postoId?: string
  admissao?: Dia
  vinculo?: string
  status?: SituacaoDaFicha
  /** Último dia trabalhado. Antes dele, a pessoa está em aviso. */
  desligamentoEm?: Dia
  experienciaDias?: number
  experienciaProrrogacaoDias?: number
  salarioCentavos?: number
  vigenciasContratuais?: MudancaDeContrato[]
  enquadramentoSindical?: ExcecaoDaRegua[]
  dependentesIrrf?: number
  pensaoAlimenticiaCentavos?: number
  adiantamentoQuinzenalPct?: number
  insalubridadePct?: number
  adicionalPericulosidade?: boolean
  opcaoAdicional?: 'periculosidade' | 'insalubridade'
  juntouFichas?: string[]
  pontoDesde?: Dia
  /** O começo do primeiro ano de trabalho com férias por tirar quando a pessoa veio para este sistema. */
  feriasEmAbertoDesde?: Dia
  /** Os dias por tirar desse ano; sem eles, todos. */
  diasDeFeriasEmAberto?: number
  usaPontoFacial?: boolean
  /** Não bate o almoço: desconta-se um de cada dia de mais de seis horas. */
  almocoAutomatico?: boolean
  almocoAutomaticoMin?: number | string
  horaEntrada?: string
  tipoJornada?: string

  banco?: string
  agencia?: string
  conta?: string
  tipoConta?: string

  cnvNumero?: string
  cnvValidade?: Dia
  cnvDeclaracaoUrl?: string
  cnvConferidoEm?: Dia
  cnvConferidoPor?: string
  asoValidade?: Dia
  reciclagemValidade?: Dia
  cursoEscoltaValidade?: Dia

  usaVT?: boolean
  usaVR?: boolean
  /** Ausente, vale o mesmo que `usaVR`. */
  usaVA?: boolean
  valeTransporte?: ValeTransporteDaFicha
  /** Nulo depois de apagado. */
  trabalhoRemoto?: TrabalhoRemoto | null
  perfilBeneficioId?: string
  /** De onde o perfil foi tirado; nula quando alguém o escolheu na lista. */
  perfilBeneficioOrigem?: { tipo: string; postoId?: string; por?: string | null; em?: string } | null
  /** O que a pessoa tinha até cada mês. */
  perfisAnteriores?: { perfilId: string; ate: Mes; por: string | null; em: string }[]
  beneficioExcecao?: ExcecaoDeBeneficio
  /** O que cada ausência tira dos vales desta pessoa, por cima da convenção e do contrato do posto. */
  descontoDoDiaDaPessoa?: ExcecaoDeAusencia | null
  outrosBeneficios?: AdesaoAOutroBeneficio[]
  descontosRecorrentes?: DescontoRecorrente[]

  filhosSalarioFamilia?: { nascimento: Dia; invalido?: boolean }[]
  estabilidades?: { tipo: 'gestante' | 'cipa' | 'sindical'; em: Dia; observacao?: string }[]
  esocial?: EsocialDaFicha

  /** Gravados só pelo servidor. */
  rescisaoId?: string
  /** Do mais antigo para o mais novo: os de quem foi readmitido. */
  contratosAnteriores?: ContratoAnterior[]
  /** O que a última readmissão trocou na ficha, para voltar se ela for desfeita. */
  antesDaReadmissao?: Partial<Funcionario> | null
  /** O tipo do desligamento confirmado. */
  motivoDesligamento?: string
  /** A situação que a rotina da manhã pôs na ficha: ela só desfaz a que é dela. */
  situacaoAutomatica?: 'Férias' | 'Afastado' | null
  transferenciaId?: string
  /** De cada transferência, ou readmissão noutra empresa, na ordem. */
  empresasAnteriores?: EmpresaAnterior[]
  /** O que o cancelamento da contratação desligou, para voltar se ele for desfeito. */
  desligadosNoCancelamento?: { escalas: string[]; biometria: string[]; publicadosAte?: Dia } | null
  /** O governo aceitou a exclusão da admissão: a pessoa nunca esteve no quadro. */
  contratacaoCancelada?: boolean

  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}
