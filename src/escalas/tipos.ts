import type { Instante } from '@nuvem/comum/valores'
import type { ExcecaoDeAusencia, LinhaDePerfilDoPosto, ValorAcimaDaConvencao } from '@/beneficios/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { ComPassado } from '@/data/passado/passado'

/** Como sai de `toISOString()`. */
type InstanteIso = string

interface Gravado {
  id: string
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}

interface DaPessoa {
  funcionarioId: string
  /** O servidor a traz da ficha, para quem só cuida de algumas empresas. */
  empresaDaPessoa?: string | null
}

/** Quem fez, e quando. */
export interface Autoria {
  uid: string
  nome: string
  em: InstanteIso
}

export type VinculoDoTurno = 'clt' | 'freelancer'

export interface CercaDoPosto {
  lat: number
  lng: number
  raioM: number
  /** Recusa a batida feita fora da cerca. */
  bloquearFora: boolean
}

export interface EnderecoDoPosto {
  logradouro: string
  numero: string
  complemento: string
  bairro: string
  cep: string
  municipio: string
  uf: string
  formatado: string
  origem: 'mapa' | 'digitado' | 'sugerido'
}

/** Uma linha do efetivo que o contrato comprou para o posto. */
export interface LinhaPrevista {
  funcao: string
  quantidade: number
  escala: string
  horaInicio: string
  horaFim: string
  horario: string
  contaTambem?: string[]
  /** O posto nunca fecha: numa escala da semana, as folgas se revezam. */
  todosOsDias?: boolean
  /** Os adicionais que estão no preço que o cliente aceitou. */
  periculosidade?: boolean
  insalubridadePct?: number
}

export interface BemPrevisto {
  categoria: string
  quantidade: number
  /** Só do material que se gasta: a cada entrega, ou a cada mês. */
  periodo?: 'entrega' | 'mes'
  /** O que veio da proposta: o bem fica no posto ou anda com quem trabalha. */
  alocacao?: 'no-posto' | 'com-a-equipe'
  tipoItem?: 'patrimoniado' | 'consumo'
}

/** Coleção `postos`. */
export interface Posto extends Gravado, ComPassado {
  nome: string
  clienteId: string
  contratoId?: string | null
  status?: string
  /** O primeiro dia em que já não funciona. Só até ele chegar: aí o posto fica "Inativo". */
  fechaEm?: Dia | null
  /** O dia em que alguém o fechou, se o contrato dele, soube-se depois, já tinha acabado antes. */
  fechavaEm?: Dia | null
  geo?: CercaDoPosto | null
  regimeEscala?: 'escala' | 'aberto'
  uf?: string | null
  municipio?: string | null
  fechaNoFeriado?: boolean
  endereco?: EnderecoDoPosto | null
  previstos?: LinhaPrevista[]
  /** A convenção que vale neste posto para cada categoria, quando há mais de uma na praça. */
  convencoes?: Readonly<Record<string, string>>
  /** O cliente serve refeição no local. */
  refeitorioDoTomador?: boolean
  /** Ainda assim a empresa concede o vale. */
  valeMesmoComRefeitorio?: boolean
  valeAcimaDaConvencao?: ValorAcimaDaConvencao[]
  /** Que ausências tiram o vale do dia, pelo contrato com o cliente. */
  descontoDoDiaPeloContrato?: ExcecaoDeAusencia | null
  perfisDeBeneficio?: LinhaDePerfilDoPosto[]
  /** Os bens que o posto deve ter; quem cuida deles é o patrimônio. */
  previstoBens?: BemPrevisto[]
  empresaId?: string
}

export interface LaudoDoPosto {
  numero: string
  responsavel: string
  agentes: string
  emitidoEm: Dia | ''
  validoAte: Dia | ''
}

export interface ValoresDoRisco {
  insalubridadePct: number
  adicionalPericulosidade: boolean
  laudo: LaudoDoPosto
}

export interface VersaoDoRisco extends ValoresDoRisco {
  vigenteDe?: Dia | null
  vigenteAte: Dia
}

/** Coleção `postos_risco`, sob o id do posto. */
export interface RiscoDoPosto extends Gravado, ValoresDoRisco {
  vigenteDe?: Dia | null
  /** Da mais antiga para a mais nova; só cresce. */
  historico?: VersaoDoRisco[]
}

/** Coleção `postos_movimentos`, o livro do posto: quem entrou, saiu ou mudou. Só o servidor escreve. */
export interface MovimentoDoPosto extends DaPessoa {
  id: string
  tipo: 'acrescimo' | 'reducao' | 'transferencia' | 'afastamento' | 'alteracao'
  postoId: string
  postoOrigemId?: string | null
  postoDestinoId?: string | null
  funcionarioNome?: string
  detalhe?: string
  em: InstanteIso
  /** O primeiro dia no posto, de quem entra, e já fora dele, de quem sai; sem ele, é à hora de `em`, e vazio, desde sempre. */
  desde?: Dia
  porNome?: string | null
  motivo?: string | null
  desfazer?: boolean
  loteEscalaId?: string | null
  /** Só no afastamento. */
  de?: Dia
  ate?: Dia | null
}

/** Um dia que vale diferente do que a escala manda. */
export interface DiaAjustado {
  data: Dia
  trabalha: boolean
  serie?: string
  /** Só na folga dada pela agenda. */
  por?: Autoria
  /** O turno já estava publicado, e saiu com ela. */
  turnoSaiu?: boolean
}

export type MotivoDeZerar =
  'inss-doenca' | 'inss-acidente' | 'maternidade' | 'licenca-nao-remunerada' | 'rescisao' | 'outro'

export type SalarioDosDiasZerados = 'pago' | 'nao-pago'

/** Dias em que a escala da pessoa não conta. Motivo, observação, salário e doença só chegam a quem faz a folha. */
export interface PeriodoZerado {
  id: string
  loteId?: string | null
  inicio: Dia
  /** O último dia sem escala; sem ele, ainda não há volta. */
  fim?: Dia | null
  motivo?: MotivoDeZerar
  observacao?: string | null
  salario?: SalarioDosDiasZerados | null
  mesmaDoenca?: boolean
  porUid?: string | null
  porNome?: string | null
  em?: InstanteIso
  canceladoEm?: InstanteIso | null
  /** Da licença-maternidade, em `escalas_zeradas`: os meses de que sai a média que ela também paga. */
  variaveisAntes?: VariavelDoMes[]
}

/** O que uma folha já paga deu à pessoa além do salário. */
export interface VariavelDoMes {
  competencia: Mes
  /** Nulo no mês que ela passou inteiro afastada ou de férias. */
  centavos: number | null
}

export interface PassoDaEscalaZerada {
  acao:
    | 'zerar'
    | 'encerrar'
    | 'cancelar'
    | 'cancelar-lote'
    | 'decidirSalario'
    | 'responderDoenca'
    | 'sincronizar'
    | 'inss'
  porNome: string
  em: InstanteIso
  motivo?: string
  competenciasFechadas?: Mes[]
}

/** Coleção `escalas_zeradas`: o período inteiro, sob o id dele, com tudo o que lhe aconteceu. */
export interface EscalaZerada extends PeriodoZerado, DaPessoa {
  funcionarioNome?: string
  /** O `fim`, ou "9999-12-31": um período em aberto também se acha por faixa. */
  fimBusca: Dia
  trilha: PassoDaEscalaZerada[]
}

/** Dias em que a presença é registrada fora deste relógio. */
export interface RegistroExterno {
  inicio: Dia
  fim: Dia
  loteId?: string
}

/** Que dias se trabalha, e em que horas. */
export interface Jornada {
  tipoJornada?: string
  horaEntrada?: string
  horaSaida?: string
  /** Nulo: intervalo não declarado. */
  intervaloMin?: number | null
  /** Primeiro dia de trabalho do ciclo. */
  diaBase?: Dia
  /** 0 é domingo; vazia, valem as folgas do próprio tipo de jornada. */
  diasFolga?: number[]
}

/** Uma jornada que valeu até `ate`, inclusive. A que acabou com o contrato não diz quando começou a seguinte. */
export type JornadaAnterior = { ate: Dia; acabouOContrato?: true } & {
  [Campo in keyof Jornada]?: Jornada[Campo] | null
}

export interface AlteracaoDaEscala {
  porUid: string
  porNome: string
  em: InstanteIso
  motivo?: string
  loteId?: string
  desfazer?: boolean
  /** O primeiro dia em que a lotação já não vale, se não é o desta gravação. */
  encerradaEm?: Dia
}

/** Coleção `escalas`: a pessoa num posto, com a jornada que cumpre nele. */
export interface Lotacao extends Gravado, DaPessoa, Jornada, ComPassado {
  /** Só o tem `LotacaoValendo`, que não se grava. */
  semServico?: never
  funcionarioNome?: string
  postoId: string
  postoNome?: string
  status?: 'Ativo' | 'Inativo'
  jornadasAnteriores?: JornadaAnterior[]
  diasAjustados?: DiaAjustado[]
  /** De quem já estava noutro posto: desde quando também está neste, se só depois se registrou. */
  noPostoDesde?: Dia
  /** Dias em que esteve encerrada, e a pessoa noutra ou em nenhuma: reaberta, não os conta como seus. */
  encerradaEntre?: { de: Dia; ate: Dia }[]
  /** Só o servidor grava. */
  escalaZerada?: PeriodoZerado[]
  registroExterno?: RegistroExterno[]
  /** A lotação de onde o registro externo foi copiado. */
  registroExternoDe?: string
  toleranciaAtrasoMin?: number
  minutosParaFalta?: number
  almocoFixo?: boolean
  almocoSaida?: string
  almocoVolta?: string
  /** Relógios em que a pessoa pode bater; vazia, em qualquer um. */
  dispositivosPermitidos?: string[]
  /** A cerca do posto não barra as batidas desta pessoa. */
  pontoLivre?: boolean
  pontoDesde?: Dia
  alteracaoDaEscala?: AlteracaoDaEscala
}

/** Dias seguidos em que a lotação não pede trabalho, diga o padrão dela o que disser. */
export interface DiasSemServico {
  de: Dia
  ate: Dia
  /** Está noutro posto; o posto foi desativado; o posto fecha no feriado; ou ele abre, e é a jornada que folga. */
  porque: 'outro-posto' | 'desativado' | 'feriado' | 'folga-do-feriado'
  /** O do feriado. */
  nome: string | null
}

/** Uma lotação junta ao que se sabe de cada dia (`valendo/lotacoesValendo`). Serve para julgar: o tipo não deixa gravá-la. */
export type LotacaoValendo = Omit<Lotacao, 'semServico'> & { semServico?: readonly DiasSemServico[] }

export interface MudancaDePosto {
  postoId: string
  postoNome: string
  valeDesde: Dia
}

/** O que uma mudança em lote altera, e o desfazer devolve. */
export type CamposDoLote = Jornada & Partial<Pick<Lotacao, 'status' | 'postoId'>>

export interface ItemDoLote {
  escalaId: string
  funcionarioId: string
  funcionarioNome: string
  antes: CamposDoLote
  depois: CamposDoLote
  /** O histórico como estava: uma mudança com data antiga o encurta, e o desfazer o quer inteiro. */
  jornadasAnteriores?: JornadaAnterior[]
  /** A jornada inteira como o lote a deixou: só com ela se sabe se alguém a mudou depois. */
  jornadaDepois?: Jornada
  /** De quem sai antes do dia em que mudaria de posto: as mudanças que já não se fazem. */
  mudancasDePosto?: MudancaDePosto[]
  resumo: string
}

/** Coleção `escalas_lotes`. */
export interface LoteDeEscala extends Gravado {
  tipo: 'edicao' | 'encerrar'
  titulo: string
  motivo: string
  em: InstanteIso
  porUid: string
  porNome: string
  total: number
  itens: ItemDoLote[]
  foraDoLote: { funcionarioNome: string; motivo: string }[]
  aPartirDe?: Dia
  desfeitoEm: InstanteIso | null
  desfeitoPor: string | null
  desfeitoPorUid: string | null
  desfeitoResumo: string | null
}

export type TipoDaAusencia = 'ferias' | 'atestado' | 'afastamento' | 'suspensao' | 'folga' | 'falta' | 'outro'
export type MotivoDaCobertura = TipoDaAusencia | 'vaga'

/** No lugar de quem se trabalha; numa vaga em aberto, de ninguém. */
export interface CoberturaDoTurno {
  /** O mesmo em todos os turnos de uma cobertura de vários dias. */
  grupoId?: string
  funcionarioId?: string | null
  nome?: string | null
  motivo?: MotivoDaCobertura
  /** É um a mais: o posto passa a pedi-lo também, e a falta dele abre uma vaga. */
  reforco?: boolean
}

export type EstadoDoTurno = 'nao-publicado' | 'publicado' | 'confirmado' | 'recusado'

/** Coleção `turnos`: um por posto, dia e pessoa. */
export interface Turno extends Gravado, DaPessoa {
  postoId: string
  /** O dia em que começa. */
  data: Dia
  funcionarioNome?: string
  funcao?: string
  /** "HH:MM–HH:MM"; vazio quando não se sabe. */
  horario?: string
  /** Sem ele, não foi publicado. */
  estado?: EstadoDoTurno
  /** "avulso" não vem da lotação da pessoa neste posto: é cobertura ou remanejo. */
  origem?: 'avulso'
  vinculo?: VinculoDoTurno
  /** Empregado que recebe esta cobertura como diária. */
  avisoClt?: boolean
  publicadoEm?: InstanteIso
  publicadoPor?: string
  presencaManual?: InstanteIso
  presencaManualPor?: string
  /** Do servidor; com `chegouEm`, a pessoa chegou depois do alarme; com `noutroPostoEm`, apareceu, mas bateu noutro posto. */
  semComparecimento?: { em: InstanteIso; chegouEm?: InstanteIso | null; noutroPostoEm?: InstanteIso } | null
  /**
   * Do servidor: o posto não tinha relógio com sinal, nem ronda, que confirmasse a presença. Com `semComparecimento`, sabe-se ainda
   * assim que a pessoa estava noutro.
   */
  semFonteDePresenca?: { em: InstanteIso } | null
  /** Do servidor: o alarme que uma batida chegada dias depois desfez, e que volta se ela sair. */
  alarmeDesfeito?: Pick<Turno, 'semComparecimento' | 'semFonteDePresenca'> | null
  respondidoEm?: InstanteIso | null
  respondidoPelaCentral?: boolean
  /** Do servidor: a confirmação da pessoa só chegou depois de o turno acabar. */
  confirmadoTarde?: boolean
  /** A ausência lançada junto com a recusa. */
  faltaId?: string | null
  cobre?: CoberturaDoTurno
  /** Quando quem escala viu o lugar vago: se entretanto outra pessoa o preencheu, o servidor recusa. */
  vagaVistaEm?: InstanteIso
  /** Quem escalou sabendo que o descanso antes ou depois fica abaixo de 11 horas. */
  cienteDoDescanso?: { porNome: string; em: InstanteIso; texto?: string }
  remanejoId?: string
  /** O posto de que o remanejo a tira: noutro em que também trabalhe, continua a esperar-se. */
  remanejadaDe?: string
  semAcessoAoApp?: boolean
  /** Do servidor: só a batida diz que veio quem não respondeu ao dia, ou a quem a central lançou a falta já com ele lá. */
  veioAfinal?: boolean
  /** Do servidor: a cobertura nasceu de uma batida no relógio. */
  coberturaDoRelogio?: { situacao: 'a_confirmar' | 'confirmada' | 'recusada'; motivoRecusa?: string }
}

/** Coleção `escalas_trocas`: A passa um dia a B e, na permuta, fica com um dia de B. Pessoa e posto são os de A. */
export interface TrocaDeEscala extends Omit<Gravado, 'atualizadoEm'>, DaPessoa {
  postoId: string
  tipo: 'permuta' | 'repasse'
  aFuncionarioId: string
  aEscalaId: string
  aNome: string | null
  aDia: Dia
  bFuncionarioId: string
  bEscalaId: string
  bNome: string | null
  bDia: Dia | null
  motivo: string
  /** A que o escritório lança já nasce aprovada. */
  estado: 'pedida' | 'aprovada' | 'desfeita'
  pedidaPor: Autoria
  decididaPor: Autoria
  aplicadaEm: InstanteIso
  liberadaPor: (Autoria & { motivo: string; regras: string[] }) | null
  /** Os dias já mudados à mão que a troca escreveu por cima, e que o desfazer devolve. */
  substituidos?: { a: DiaAjustado[]; b: DiaAjustado[] }
  desfeitaPor?: Autoria & { motivo: string }
  atualizadoEm?: InstanteIso
}

/** Coleção `escalas_remanejos`: uns dias noutro posto, sem mudar a lotação. */
export interface Remanejo extends Omit<Gravado, 'criadoEm' | 'atualizadoEm'>, DaPessoa {
  funcionarioNome: string | null
  escalaId: string
  dePostoId: string
  dePostoNome: string | null
  paraPostoId: string
  paraPostoNome: string | null
  deISO: Dia
  ateISO: Dia
  /** Os dias de fato trabalhados no destino. */
  dias: Dia[]
  horario: string
  funcao: string
  motivo: string
  motivoTexto: string | null
  estado: 'valendo' | 'encerrado' | 'desfeito'
  lancadoPor: Autoria
  /** `aPartirDe` é o dia da volta. */
  encerradoPor?: Autoria & { motivo: string; aPartirDe: Dia }
  criadoEm: InstanteIso
  atualizadoEm?: InstanteIso
}

export type EscopoDaLiberacao = 'posto' | 'cliente' | 'global'

/** Coleção `liberacoes_emergencia`: travas da escala suspensas por algumas horas. */
export interface LiberacaoDeEmergencia extends Gravado {
  escopo: EscopoDaLiberacao
  alvoId: string | null
  alvoNome: string | null
  regras: string[]
  motivo: string
  valeAte: InstanteIso
  porNome: string
  porUid: string
  criadaEm: InstanteIso
  cancelada: boolean
}

export interface VagasNoHorario {
  /** Como o de um turno; vazio quando o contrato não diz as horas. */
  horario: string
  vagos: number
}

/**
 * Coleção `escalas_resumos`: as vagas de um dia, contadas pelo servidor na véspera. Há um de todos os postos, e um de cada
 * posto com vagas: são estes que recebe quem só vê alguns.
 */
export interface ResumoDasVagas {
  id: string
  data: Dia
  postoId?: string
  porPosto: { postoId: string; nome: string; vagos: number; horarios: VagasNoHorario[] }[]
  totalVagos: number
  em: InstanteIso
  email: { ok: boolean; motivo?: string }
}

/** O documento "escalas" de `config`. */
export interface AjustesDaEscala {
  id: string
  emailDoResumo?: string
}

/** Coleção `extras_tabela`: quanto vale um dia de uma função, num posto ou em todos. */
export interface ValorDoExtraNaTabela extends Gravado {
  funcao: string
  postoId: string | null
  valorCentavos: number
  /** Sem ele, a linha vale. */
  ativo?: boolean
  por?: string | null
}

export type OrigemDoValorDoExtra = 'posto' | 'geral' | 'sem-valor'
export type SituacaoDoExtra = 'a_pagar' | 'sem_valor' | 'enviado' | 'cancelado'

/**
 * Coleção `extras`, sob o id do turno: uma diária a pagar, com o valor do dia em que foi lançada. Enquanto não for cancelada, a folha
 * não paga as horas dela, diga o turno o que disser.
 */
export interface Extra extends Gravado, DaPessoa {
  data: Dia
  horario?: string
  funcionarioNome: string
  cobre?: CoberturaDoTurno | null
  lancadoPor?: string
  postoId: string
  postoNome?: string
  clienteId?: string | null
  funcao: string
  vinculo: VinculoDoTurno
  avisoClt?: boolean
  valorCentavos: number | null
  origemDoValor: OrigemDoValorDoExtra
  valorAnterior?: { valorCentavos: number | null; motivo: string }
  status: SituacaoDoExtra
  enviadoEm?: InstanteIso
  enviadoPor?: Pick<Autoria, 'uid' | 'nome'>
  motivoDoCancelamento?: string | null
  alertaDepoisDoEnvio?: { texto: string } | null
  /** Só uma confirmação chegada depois do turno diz que a pessoa veio. */
  confirmadoTarde?: boolean
  /** O alarme diz que não. */
  naoApareceu?: boolean
  /** O último dia dela no posto é de antes deste, e nada prova que tenha vindo. */
  foraDoPosto?: boolean
}
