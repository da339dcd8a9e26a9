import type { Dia } from '@/data/calendario/dias'
import type { PosicaoSuavizada } from '@/data/mapa/posicao'
import type { PorqueSemRosto } from '@/data/rosto/autorizacao'
import type { NumLugar } from '@/escalas/valendo/lugarSemServico'
import type { PeriodoEmMs } from '@/escalas/valendo/servicosNosPostos'

export type TipoDeRonda = 'percurso' | 'permanencia'

/** Como a passagem por um ponto se confirma. */
export type ConfirmacaoDoPonto = 'gps' | 'qr' | 'nfc'

export interface PontoDeRonda {
  id: string
  nome: string
  lat: number
  lng: number
  raioM: number
  /** A partir de 1. */
  ordem: number
  confirmacao?: ConfirmacaoDoPonto
  fotoObrigatoria?: boolean
  /** O identificador da etiqueta NFC; sem ela, o ponto se confirma pelo QR e por uma foto. */
  nfc?: string | null
}

/** O tempo em que um posto-base tem de estar coberto; com o fim antes do início, passa da meia-noite. */
export interface JanelaBase {
  id: string
  /** "HH:MM" */
  inicio: string
  fim: string
  pontoIds: string[]
  toleranciaMin?: number
  /** Ausente vale como ligada. */
  ativa?: boolean
  modo?: 'fixo' | 'compartilhado'
  metaPct?: number
}

export interface GuardaDaRonda {
  funcionarioId: string
  nome: string
  prestador?: boolean
}

export interface AlertasDaBase {
  ativo: boolean
  toleranciaMin: number
  repetirMin: number
  avisarVigilante: boolean
  silencioJustificativaMin: number
  /** Logins avisados. */
  supervisores: string[]
}

export interface InicioAutomatico {
  ativo: boolean
  funcionarioId: string
  funcionarioNome: string
  prestador?: boolean
  /** Quem ligou: o servidor assina. */
  ligadoPor?: string
  ligadoEm?: string
}

/** O que diz quando a ronda se faz. */
export interface ProgramaDaRonda {
  /** 0 é domingo; vazia, todos os dias. */
  diasSemana?: number[]
  horarios?: string[]
  duracaoMin?: number
  alertas?: { antecipacaoMin?: number; atrasoMin?: number; aoIniciar?: boolean; aoConcluir?: boolean }
  janelasBase?: JanelaBase[]
}

/** Coleção `rondas`. */
export interface Ronda extends ProgramaDaRonda, NumLugar {
  id: string
  nome: string
  tipo?: TipoDeRonda
  clienteId: string | null
  postoId: string | null
  funcionarioId: string | null
  funcionarioNome: string | null
  guardas?: GuardaDaRonda[]
  /** O posto e as pessoas que a fazem: é por aqui que o telefone a acha. O que vem dela repete a lista. */
  visivelA?: string[]
  /** De uma forma antiga, com um só período. */
  horaInicio?: string
  horaFim?: string
  encerrarAutomatico?: boolean
  inicioManual?: 'todos' | 'designado'
  inicioAutomatico?: InicioAutomatico | null
  status?: 'Ativo' | 'Inativo'
  /** Saiu da lista, e fica pelas noites que já teve. */
  excluida?: true
  /** O servidor grava: de quando até quando esteve inativa. */
  pausas?: { de: string; ate: string | null }[]
  /** O servidor grava: os programas de antes, cada um com o instante em que deixou de valer, do mais antigo ao último. */
  programasAnteriores?: (ProgramaDaRonda & { ate: string })[]
  checkpoints: PontoDeRonda[]
  alertasBase?: AlertasDaBase
  resumoDiarioCliente?: boolean
  criadoEm?: unknown
  atualizadoEm?: unknown
}

export type StatusDaExecucaoRonda = 'em_andamento' | 'concluida' | 'incompleta'

/** No máximo uma por ponto. */
export interface PassagemRonda {
  checkpointId: string
  nome: string
  em: string
  lat: number | null
  lng: number | null
  distanciaM: number | null
  precisaoM?: number
  /** Ausente quando foi pela posição. */
  via?: 'qr' | 'nfc'
  nfcFinal?: string | null
  semEtiqueta?: boolean
  fotoId?: string
}

export interface PosicaoDaRonda {
  lat: number
  lng: number
  em: string
  /** Até quando ficou ali, quando as leituras seguintes deixaram de se guardar. */
  ate?: string
  precisaoM?: number | null
  origem?: string
  /** O começo do id do telefone que a leu: dois podem estar na mesma ronda. */
  aparelho?: string
}

/** Pela média das leituras; ausente, a leitura é uma só. */
type UltimaPosicaoDaRonda = PosicaoDaRonda & Partial<Pick<PosicaoSuavizada, 'peso' | 'parado' | 'paradoDesde'>>

/** A regra como era no início: mudar a ronda depois não muda o que já se fez. */
export interface RegraDaRonda {
  carimbadaEm: string
  tipo: TipoDeRonda
  checkpoints: Pick<PontoDeRonda, 'id' | 'nome' | 'lat' | 'lng' | 'raioM' | 'ordem'>[]
  janelasBase?: JanelaBase[]
}

export interface EventoNoAparelho {
  tipo: 'sem-internet' | 'sem-gps' | 'gps-desligado' | 'desligado' | 'parado'
  inicio: number
  /** `null` enquanto dura. */
  fim: number | null
}

export interface JustificativaNaBase {
  em: string
  texto: string
  por: string
}

/** Coleção `rondas_execucoes`: o id nasce no telefone, e o que começa sem sinal já o tem. */
export interface ExecucaoRonda {
  id: string
  rondaId: string
  rondaNome: string
  clienteId: string | null
  postoId: string | null
  visivelA?: string[]
  funcionarioId: string
  funcionarioNome: string
  prestador?: true
  foraDaEscala?: true
  iniciadaPorUid: string
  inicioAutomatico?: true
  inicioAutomaticoPor?: string | null
  autenticacao: 'facial' | 'rubrica' | null
  confiancaFacial: number | null
  rubricaDataUrl: string | null
  /** Por que assinou quem tem o rosto cadastrado. */
  semRosto?: PorqueSemRosto
  justificativa: string | null
  /** O dia da volta, também quando ela começa antes ou depois da meia-noite. */
  data: Dia
  /** O horário da volta, quando começou sozinha. */
  hora?: string
  iniciadaEm: string
  finalizadaEm: string | null
  passagens: PassagemRonda[]
  trilha: PosicaoDaRonda[]
  ultimaPosicao: UltimaPosicaoDaRonda | null
  totalCheckpoints: number
  regra: RegraDaRonda
  status: StatusDaExecucaoRonda
  justificativasBase?: JustificativaNaBase[]
  eventosAparelho?: EventoNoAparelho[]
  paraConferir?: string[]
  recebeuGuardadasEm?: string
  /** Começou sozinha, e a coordenação excluiu a volta: só conta se o telefone dela ainda trouxer o que guardou sem sinal. */
  excluida?: true
  /** O servidor grava: o que se achou pelo caminho, que pelas fotos pesa demais para se ler só para contar. */
  alteracoes?: AlteracaoContada[]
  /** Os alertas da base que o servidor já mandou. */
  alertasBase?: { em: string; tipo: string }[]
}

/** Coleção `rondas_fotos`. */
export interface FotoRonda {
  id: string
  rondaId: string
  execucaoId: string
  clienteId: string | null
  postoId: string | null
  visivelA?: string[]
  checkpointId: string
  pontoNome: string
  data: Dia
  em: string
  foto: string
  lat: number | null
  lng: number | null
  precisaoM: number | null
  guardaNome: string
  porUid: string
}

/** Coleção `rondas_justificativas`, com o id "{ronda}_{dia}_{hora sem os dois pontos}". */
export interface JustificativaRonda {
  id: string
  rondaId: string
  rondaNome: string
  clienteId: string | null
  postoId: string | null
  visivelA?: string[]
  data: Dia
  hora: string
  tipo: 'nao_iniciada' | 'incompleta'
  motivo: string
  detalhe: string | null
  porUid: string
  porNome: string
  em: string
  /** De emergência: o guarda completa depois. */
  pendente: boolean
  execId: string | null
}

export type AlteracaoContada = Pick<AlteracaoDaRonda, 'id' | 'em' | 'data'>

/** Coleção `rondas_alteracoes`: o que o guarda achou fora do lugar. */
export interface AlteracaoDaRonda {
  id: string
  rondaId: string
  rondaNome: string
  execucaoId: string
  clienteId: string | null
  postoId: string | null
  visivelA?: string[]
  data: Dia
  em: string
  categoria: string
  descricao: string
  fotos: string[]
  lat: number | null
  lng: number | null
  precisaoM: number | null
  pontoNome: string | null
  pontoDistanciaM: number | null
  guardaNome: string
  porUid: string
  porNome: string
}

/** Coleção `rondas_equipe`, do servidor: quem pode começar uma ronda no telefone do posto, com o id dele. Quem saiu da empresa não está. */
export interface EquipeDaRonda {
  id: string
  /** O mesmo que o id: é por ele que só a lê quem cuida do posto. */
  postoId?: string
  pessoas: {
    funcionarioId: string
    nome: string
    /** Ausente em quem só cobre o posto, ou só está nas rondas dele. */
    lotada?: true
    horaEntrada?: string
    horaSaida?: string
    prestador?: boolean
    descriptor?: number[]
    /** Quando não se espera, de há uma semana a daqui a oito dias. Quem não tem escala própria espera-se sempre. */
    fora?: PeriodoEmMs[]
  }[]
}
