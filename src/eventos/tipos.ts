import type { Instante } from '@nuvem/comum/valores'
import type { EnvioDaFatura } from '@/cadastro/clienteDeEvento'
import type { RespostaExtra, TipoDePix } from '@/cadastro/prestador'
import type { Dia } from '@/data/calendario/dias'
import type { SemOReconhecimento } from './semOReconhecimento'

// Dinheiro é em centavos inteiros, e os momentos são textos ISO. Onde o tipo diz "valores", o campo só existe para quem
// pode ver dinheiro: no registro do evento ele não está, e quem o junta é `juntarValoresDoEvento`.

export type StatusDoEvento = 'Planejado' | 'Confirmado' | 'Encerrado' | 'Cancelado'

/** Ausente vale "pendente": ainda não foi convidado. */
export type ConfirmacaoDoEscalado = 'pendente' | 'convidado' | 'confirmado' | 'recusado'

export type ModoDeConvite = 'confirmacao' | 'disponibilidade'

export interface DinheiroDaVaga {
  diariaCentavos: number
  cobradoCentavos: number
  refeicaoCentavos: number
  comissaoCentavos: number
}

export interface Vaga extends Partial<DinheiroDaVaga> {
  funcao: string
  /** Separa linhas da mesma função com preços diferentes. */
  rotulo?: string
  quantidade: number
  reservadaPara?: { prestadorId: string; nome: string }[]
}

export type MomentoDaNoite = 'antes' | 'durante' | 'depois'

export interface InclusaoForaDaHora {
  momento: Exclude<MomentoDaNoite, 'antes'>
  por: string
  porId: string | null
  em: string
  motivo: string
}

/** Quem deixou entrar alguém que não estava na escala: pelo rosto, ou pela rubrica ao lado do nome escrito. */
export interface AutorizacaoDeTroca {
  nome: string
  rubricaDataUrl: string
  em: string
  metodo: 'facial' | 'rubrica'
  autorizadorId: string | null
  confiancaFacial: number | null
  autorizadorPapel: string | null
}

/** No máximo um por pessoa. */
export interface Escalado {
  prestadorId: string
  nome: string
  funcao: string
  /** Valores: a diária combinada com esta pessoa. */
  diariaCentavos?: number
  confirmacao?: ConfirmacaoDoEscalado
  convidadoEm?: string | null
  respondidoEm?: string | null
  motivoRecusa?: string | null
  reservado?: boolean
  viaLink?: boolean
  escaladoPor?: string
  escaladoEm?: string
  escaladoNoApp?: boolean
  incluidoForaDaHora?: InclusaoForaDaHora
  substituidoPorNome?: string
  substituiuPrestadorId?: string
  substituiuNome?: string
  entrouPorVagaAberta?: boolean
  autorizacao?: AutorizacaoDeTroca
}

/** Quem disse que pode trabalhar, e espera a coordenação. */
export interface Disponivel {
  prestadorId: string
  nome: string
  funcao: string
  em: string
  descartado?: boolean
  descartadoPor?: string
  descartadoEm?: string
  descartadoNoComputador?: boolean
}

export interface MaterialDoEvento {
  descricao: string
  quantidade: number
  /** Valores. */
  custoUnitCentavos?: number
}

export type AcaoDaEquipe =
  | 'incluir'
  | 'remover'
  | 'substituir'
  | 'aceitarDisponivel'
  | 'descartarDisponivel'
  | 'responder'
  | 'marcarConvidados'
  | 'trocarFuncao'
  | 'anularCheckin'

export interface EntradaDoHistoricoDaEquipe {
  acao: AcaoDaEquipe
  em: string
  por: string
  porId?: string | null
  /** Qualquer outro valor é o aplicativo de campo. */
  onde?: 'computador' | 'aplicativo'
  prestadorId?: string
  saiu?: string
  entrou?: string
  pessoa?: string
  nome?: string
  funcao?: string
  de?: string
  para?: string
  resposta?: ConfirmacaoDoEscalado
  quantos?: number
  motivo?: string
  foraDaHora?: string
}

export interface EncerramentoAnterior {
  encerradoEm: string | null
  encerradoPor: string | null
  encerradoPorNome: string | null
  encerradoMotivo: string | null
  /** Encerrada, e só depois cancelada: a reabertura desfez os dois. */
  cancelado?: { em: string; porNome: string | null; motivo: string | null }
  reabertoEm: string
  reabertoPorNome: string
  reabertoMotivo: string
}

/** Os desenhos das assinaturas ficam em `eventos_assinaturas`: o registro da noite é lido em listas e pelos tablets. */
export interface AssinaturaDaCasa {
  nome: string
  cargo: string
  documento: string
  /** Só onde o termo é lido: o desenho vem de `eventos_assinaturas`. */
  rubricaDataUrl?: string
  /** Quantas presenças havia quando assinou. */
  totalConferido: number
  em: string
  /** O protocolo de integridade da noite naquele momento. */
  hash: string
}

export interface AssinaturaDaEmpresaNoTermo {
  nome: string
  cargo?: string
  rubricaDataUrl?: string
  em: string
  aplicadaPor?: string
  origem: 'padrao' | 'link' | 'tablet' | 'central'
}

export interface AssinaturaAnulada {
  ponta?: 'empresa'
  assinatura: AssinaturaDaCasa | AssinaturaDaEmpresaNoTermo
  anuladaPor: string
  anuladaEm: string
  motivo: string
}

/** Coleção `eventos_assinaturas`: o desenho de uma assinatura do termo; o id é o do evento, "__" e a ponta com o momento. */
export interface DesenhoDaAssinatura {
  id: string
  eventoId: string
  localId: string
  ponta: 'casa' | 'empresa'
  em: string
  rubricaDataUrl: string
  /** A equipe e os horários que a casa leu ao assinar: um check-out que chegue depois não os muda. */
  equipe?: PessoaNoTermo[]
  emissora?: EmissoraNoPapel
}

/** A empresa que um papel da noite diz, como era quando se assinou ou fechou: os eventos podem passar a outra do grupo. */
export interface EmissoraNoPapel {
  /** Nulo: ainda não se tinha escolhido nenhuma. */
  id: string | null
  nome: string
  cnpj: string
  endereco: string
}

export interface PessoaNoTermo {
  nome: string
  cpf?: string
  funcao: string
  entrada: string
  saida: string | null
  saidaJustificada: boolean
  /** Não passou pela porta: a coordenação escreveu a hora. */
  lancada?: true
  /** Passou, e o rosto não disse quem era à entrada e à saída. */
  semORosto?: Exclude<SemOReconhecimento, 'coordenacao'>
}

export interface ResumoDoTermo {
  porFuncao: { funcao: string; qtd: number; unitCentavos: number; totalCentavos: number }[]
  totalGeralCentavos: number
  totalPessoas: number
}

/** Coleção `eventos`: uma noite de trabalho numa casa. */
export interface Evento {
  id: string
  nome: string
  localId: string
  localNome: string
  clienteId: string | null
  /** O dia em que a noite começa, também quando ela passa da meia-noite. */
  data: Dia
  horaChegada: string
  horaInicio: string
  horaFim: string
  horaLiberaSaida: string
  modoConvite?: ModoDeConvite
  vagas: Vaga[]
  escalados: Escalado[]
  disponiveis?: Disponivel[]
  materiais?: MaterialDoEvento[]
  observacoes?: string
  descricaoConvite?: string
  status: StatusDoEvento
  conviteToken?: string
  /** Só cresce. */
  campoHistorico?: EntradaDoHistoricoDaEquipe[]
  escalaFechadaEm?: string | null
  escalaReabertaMotivo?: string
  encerradoEm?: string | null
  encerradoPor?: 'central' | 'automatico' | null
  encerradoPorNome?: string | null
  encerradoMotivo?: string | null
  encerradoSemCheckout?: number
  /** As presenças cuja saída o próprio encerramento justificou: a reativação desfaz. */
  saidasJustificadasNoEncerramento?: string[]
  /** Só cresce. */
  historicoEncerramentos?: EncerramentoAnterior[]
  canceladoEm?: string | null
  canceladoPorNome?: string | null
  canceladoMotivo?: string | null
  assinaturaToken?: string
  assinaturaTokenCriadoEm?: string
  assinaturaTokenUsadoEm?: string | null
  assinaturaLocal?: AssinaturaDaCasa | null
  assinaturaEmpresa?: AssinaturaDaEmpresaNoTermo | null
  assinaturaEmpresaTokenHash?: string | null
  assinaturaEmpresaTokenValidoAte?: string | null
  /** Só cresce. */
  assinaturasAnuladas?: AssinaturaAnulada[]
  /** Valores. */
  assinaturaResumo?: ResumoDoTermo
  /** `motivo` é o de a assinatura da casa não ter emitido a fatura. */
  faturamentoAuto?: { gerada: boolean; numero?: string; motivo?: string }
  criadoEm?: Instante
  atualizadoEm?: Instante
}

export const CAMPOS_DA_LISTA = ['nome', 'localId', 'localNome', 'clienteId', 'data', 'status', 'encerradoEm'] as const

/** Coleção `eventos_em_lista`: só o que uma contagem de noites precisa. */
export type EventoEmLista = Pick<Evento, 'id' | (typeof CAMPOS_DA_LISTA)[number]>

/** Coleção `eventos_valores`, com o id do evento: o dinheiro da noite, fora do registro que todos leem. */
export interface ValoresDoEvento {
  id: string
  localId: string
  /** O dia do evento: a semana lê só os valores dela. */
  data: Dia
  vagas: {
    /** A posição da linha em `vagas` do evento quando isto foi escrito. */
    i: number
    funcao: string
    rotulo?: string
    diariaCentavos: number
    cobradoCentavos: number
    refeicaoCentavos?: number
    comissaoCentavos?: number
  }[]
  escalados: { prestadorId: string; diariaCentavos: number }[]
  materiais: { i: number; custoUnitCentavos: number }[]
  assinaturaResumo?: ResumoDoTermo
}

/** Coleção `eventos_modelos`. O dinheiro das linhas vai junto num campo só, que quem não vê valores não recebe. */
export interface ModeloDeEquipe {
  id: string
  nome: string
  clienteId: string | null
  localId: string | null
  vagas: Vaga[]
  materiais: MaterialDoEvento[]
  horaInicio: string | null
  horaFim: string | null
  horaChegada: string | null
  horaLiberaSaida: string | null
  valores?: Pick<ValoresDoEvento, 'vagas' | 'materiais'>
}

export interface CercaDaCasa {
  lat: number
  lng: number
  /** Nunca menos de 25. */
  raioM: number
  bloquearFora: boolean
}

/** Coleção `eventos_locais`: as casas. */
export interface LocalDeEvento {
  id: string
  nome: string
  endereco: string
  clienteId: string | null
  clienteNome: string | null
  contatoNome: string
  contatoTelefone: string
  geo: CercaDaCasa | null
  status: 'Ativo' | 'Inativo'
}

/** Coleção `eventos_precos`. */
export interface PrecoDeEvento extends DinheiroDaVaga {
  id: string
  funcao: string
  rotulo: string
  /** Nulo vale para todos os clientes. */
  clienteId: string | null
  ativo: boolean
}

export interface ParadaDaRota {
  localId: string
  localNome: string
  /** Nulos quando a casa não tem cerca: o telefone não percebe a chegada sozinho. */
  lat: number | null
  lng: number | null
  horaPrevista?: string
}

/** Coleção `eventos_rotas`: a volta do supervisor pelas casas numa noite. */
export interface RotaDaNoite {
  id: string
  nome: string | null
  supervisorUid: string
  supervisorNome: string
  data: Dia
  /** 0 é domingo. */
  diasSemana: number[]
  horaInicio: string | null
  permanenciaMinMin: number | null
  paradas: ParadaDaRota[]
  obrigacoes: string[]
  status: string
}

export type TipoDoCampoDeCadastro = 'texto' | 'paragrafo' | 'numero' | 'data' | 'simnao' | 'escolha' | 'multipla'

/** Um campo a mais do cadastro de quem trabalha por evento, do ambiente. */
export interface CampoDeCadastro {
  id: string
  rotulo: string
  tipo: TipoDoCampoDeCadastro
  obrigatorio: boolean
  /** Ausente vale como ligado. */
  ativo?: boolean
  ajuda?: string
  opcoes?: string[]
  soParaFuncoes?: string[]
}

/** `config/eventos`. Os textos dos links públicos também ficam aqui, cada um sob a sua chave. */
export interface EventosConfig {
  funcoes?: string[]
  camposCadastro?: CampoDeCadastro[]
  camposObrigatorios?: string[]
  /** O link de cadastro pergunta o NIT e o INSS de outra fonte, para o recibo das diárias. */
  pedeDadosDoRecibo?: boolean
  rostosLeves?: 'desligado' | 'casas' | 'todas'
  rostosLevesCasas?: string[]
  rostosLevesPor?: string
  rostosLevesEm?: string
  avisarQuemSeOfereceu?: boolean
  avisoOfereceuAlteradoPor?: string
  avisoOfereceuAlteradoEm?: string
  minutosCobrancaCheckout?: number
  cobrancaAlteradaPor?: string
  cobrancaAlteradaEm?: string
  bloquearCnvVencida?: boolean
  cnvAlteradaPor?: string
  cnvAlteradaEm?: string
  textosRelatorio?: Record<string, string>
  tratamentosRisco?: Record<string, string>
  assinaturaEmpresa?: {
    nome: string
    cargo?: string
    rubricaDataUrl: string
    atualizadaEm: string
    atualizadaPor: string
  }
  empresaEmissoraId?: string
  empresaEmissoraAlteradaPor?: string
  empresaEmissoraAlteradaEm?: string
  envioDaFaturaPadrao?: EnvioDaFatura
}

/** Coleção `prestadores_historico`: cada troca, uma vez, para sempre. */
export interface HistoricoDoPrestador {
  id: string
  prestadorId: string
  nome: string
  em: string
  origem: 'central' | 'aprovacao-link'
  por: string
  porUid: string | null
  mudancas: { campo: string; de: string; para: string }[]
  trocouRosto: boolean
}

export type RespostaDeOutraFonte = 'nao' | 'sim_no_teto' | 'sim_em_parte' | 'nao_sei'

/** Coleção `prestadores_fiscal`, com o id do prestador. */
export interface DadosFiscaisDoPrestador {
  id: string
  prestadorId: string
  nit: string | null
  ehMei: boolean | null
  outraFonte: RespostaDeOutraFonte | null
  outraFonteMes: string | null
  outraFonteBaseCentavos: number | null
  comprovanteDescricao: string | null
  atualizadoPor: string
  atualizadoEmIso: string
  comprovanteConferidoEm: Instante | string | null
  comprovanteConferidoPor: string | null
  comprovanteConferidoPorUid: string | null
  declaradoNoCadastro?: {
    nit: string | null
    ehMei: boolean | null
    outraFonte: RespostaDeOutraFonte | null
    em?: string
  }
}

/** Coleção `cadastro_bloqueios`: um cadastro feito pelo link cujo rosto parece o de outra pessoa. */
export interface BloqueioDeCadastro {
  id: string
  em: string
  nome: string
  cpfMascarado: string
  telefone?: string
  /** O que a pessoa preencheu está em `pendente`, que as telas não recebem. */
  temCadastro?: boolean
  pendente?: {
    nome: string
    cpf: string
    telefone: string
    dataNascimento?: Dia | ''
    endereco?: string
    email?: string
    funcoes: string[]
    cnvNumero?: string
    cnvValidade?: Dia
    reciclagemValidade?: Dia
    pixTipo?: TipoDePix
    pixChave?: string
    camposExtras?: Record<string, RespostaExtra>
    consentimentoEm?: string
    // Os três abaixo não saem do servidor.
    descriptor?: number[]
    descriptorV2?: number[]
    amostras?: number[][]
    contribuinte?: Pick<DadosFiscaisDoPrestador, 'nit' | 'ehMei' | 'outraFonte'> | null
  } | null
  fotoTentativaUrl?: string
  distancia?: number
  matchNome?: string
  /** Essa pessoa estava bloqueada. */
  matchBloqueado?: boolean
  liberadoEm?: string | null
  liberadoPor?: string | null
  liberadoUsadoEm?: string | null
  decisao?: 'aceito' | 'recusado'
  decididoPor?: string
  decididoEm?: string
}

/** Coleção `terceiros`: empresas que mandam gente para o evento. */
export interface Terceiro {
  id: string
  nome: string
  /** Só os algarismos e letras. */
  cnpj: string
  servico: string
  responsavelNome: string
  responsavelTelefone: string
  responsavelEmail: string
  ativo: boolean
  linkToken: string
  criadoEm: string
  atualizadoEm: string
}

/** Coleção `terceiros_pessoas`. */
export interface PessoaDeTerceiro {
  id: string
  empresaId: string
  empresaNome: string
  nome: string
  cpf: string
  funcao: string
  telefone: string
  vinculo: string
  declaraCarteira: boolean
  dataNascimento: Dia | ''
  placa: string
  ativo: boolean
  origem: 'casa' | 'link'
  /** O servidor grava. */
  temRosto?: boolean
  criadoEm: string
  atualizadoEm: string
}

/** Coleção `terceiros_credenciais`: só o servidor grava; o segredo do código fica em `terceiros_segredos`. */
export interface CredencialDeTerceiro {
  id: string
  eventoId: string
  localId: string
  empresaId: string
  pessoaId: string
  pessoaNome: string
  funcao: string
  empresaNome: string
  zonas: string[]
  placa: string
  status: 'autorizada' | 'cancelada'
  motivoCancelamento?: string
  canceladaPor?: string
  canceladaEm?: string
  eventoNome: string
  localNome: string
  eventoData: Dia
  criadaEm: string
}

/** Coleção `terceiros_acessos`: uma entrada ou uma saída. */
export interface AcessoDeTerceiro {
  id: string
  credencialId: string
  pessoaId: string
  pessoaNome: string
  funcao: string
  empresaNome: string
  tipo: 'entrada' | 'saida'
  em: string
  dispositivoId: string
  aparelho: string
  /** De quem entrou sem mostrar o QR. */
  motivoManual?: string
  eventoId: string
  localId: string
  eventoData: Dia
}
