import type { PainelDaRota } from '@/frota/usos/kmDasRotas'
/** Uma rota planejada: os postos que um supervisor visita num dia, e o que se pede em cada um. */
export interface RotaDeVisita {
  id: string
  nome: string
  supervisorId: string
  supervisorNome: string
  data: string
  /** 0 é domingo; vazia, a rota é só do dia `data`. */
  diasSemana: number[]
  /** "HH:MM", ou vazia. */
  horaInicio: string
  permanenciaMinMin: number | null
  paradas: ParadaDaRota[]
  /** As fotos pedidas em cada posto. */
  obrigacoes: string[]
  status: string
  enviarRelatorioAoConcluir: boolean
  checklistId: string | null
  checklistNome: string | null
  /** Os das paradas: é por eles que se sabe quem a alcança. */
  clientesIds: string[]
  postosIds: string[]
}

export interface ParadaDaRota {
  postoId: string
  postoNome: string
  clienteId: string | null
  clienteNome: string | null
  lat: number
  lng: number
  raioM: number
  ordem: number
}

export interface ProvaDeLugar {
  distM: number
  precisaoM: number
}

export interface PontoDaTrilha {
  lat: number
  lng: number
  em: string
  precisaoM?: number
}

/** Uma vez em que saiu do posto e voltou. */
export interface IdaEVinda {
  chegouEm: string
  saiuEm: string
  voltouEm: string
  /** Tinha só passado por lá: nada fora registrado antes de sair. */
  passagem: boolean
  /** A saída só se soube quando o aparelho voltou a dar posição. */
  percebida?: true
}

export interface ObrigacaoDaVisita {
  nome: string
  feitaEm: string | null
  /** Dos registros antigos, que tinham uma foto só. */
  fotoUrl: string | null
  fotos: string[]
}

export interface ChecklistDaVisita {
  modeloId: string
  nome: string
  execId: string | null
  em?: string
  pct?: number | null
  naoConformes?: number
  reprovado?: boolean
  /** Os nomes dos itens com problema, dez no máximo. */
  pontos?: string[]
}

export interface ObservacaoDaVisita {
  texto: string
  fotoUrl: string | null
  fotos: string[]
  em: string
}

export interface AssinaturaDoResponsavel {
  nome: string
  cargo: string | null
  /** O caminho da imagem guardada; nos registros antigos, a própria imagem. */
  dataUrl: string
  em: string
}

export interface VisitaAoPosto {
  postoId: string
  chegadaEm: string | null
  chegadaGeo?: ProvaDeLugar | null
  saidaEm: string | null
  saidaGeo?: ProvaDeLugar | null
  ultimoSinalNoLocalEm?: string | null
  /** Dos minutos entre a chegada e a saída, os que nenhuma posição prova. */
  semSinalMin?: number
  idasEVindas?: IdaEVinda[]
  obrigacoes: ObrigacaoDaVisita[]
  /** Só quando a rota pede um. */
  checklist?: ChecklistDaVisita
  observacoes?: ObservacaoDaVisita[]
  ocorrencia?: { resposta: 'sim' | 'nao'; em: string }
  resumo?: string
  resumoEm?: string | null
  /** A última vez em que alguém o escreveu ou corrigiu. */
  resumoMudadoEm?: string
  assinaturaResponsavel?: AssinaturaDoResponsavel | null
}

export interface FaltaDaVisita {
  tipo: 'chegada' | 'obrigacao' | 'checklist' | 'resumo' | 'assinatura'
  rotulo: string
}

/** O pedido de fechar uma rota que não está completa. */
export interface PedidoDeEncerramento {
  decisao: 'pendente' | 'aprovada' | 'recusada'
  pedidoEm: string
  porUid: string
  porNome: string
  motivo: string | null
  justificativa: string
  /** "servidor": chegou como concluída, sem estar; com justificativa, ficou aberta sem ninguém que a acabe. */
  origem: 'app' | 'servidor'
  decididoEm: string | null
  decididoPorUid: string | null
  decididoPorNome: string | null
  motivoRecusa: string | null
}

export type StatusDaExecucaoVisita = 'em_andamento' | 'aguardando_aprovacao' | 'concluida' | 'encerrada_justificada'

/** O que está guardado, e o que só se deduz: devolvida pela base, e concluída sem estar completa. */
export type SituacaoDaExecucaoVisita = StatusDaExecucaoVisita | 'recusada' | 'concluida_sem_completar'

export type ModoDeslocamento = 'pe' | 'carro' | 'moto'

export interface VinculoDoVeiculo {
  veiculoId: string
  placa: string
  modelo: string
  retiradaId: string | null
  kmSaida: number | null
  ligadoEm: string
}

/** Uma rota, num dia, como foi feita. */
export interface ExecucaoVisita {
  id: string
  rotaId: string
  rotaNome: string | null
  supervisorId: string
  supervisorNome: string
  data: string
  iniciadaEm: string
  finalizadaEm: string | null
  visitas: VisitaAoPosto[]
  /** As da rota quando ela começou: quem já a faz continua, mesmo que a base a apague ou a passe a outra pessoa. */
  paradas?: ParadaDaRota[]
  /** O mínimo combinado nesse dia. */
  permanenciaMinMin: number | null
  trilha: PontoDaTrilha[]
  /** Aquele em que a pessoa fez o último gesto: só a posição dele diz por onde ela anda. */
  aparelho?: string
  aparelhoEm?: string
  ultimaPosicao?: PontoDaTrilha | null
  proximaEscolhida?: { postoId: string; em: string; foraDaOrdem: boolean } | null
  modoDeslocamento?: ModoDeslocamento
  veiculo?: VinculoDoVeiculo | null
  /** O do vínculo, para achar as rotas de um uso do carro. */
  retiradaId?: string | null
  veiculoProprio?: boolean
  painelInicio?: PainelDaRota | null
  painelFim?: PainelDaRota | null
  status: StatusDaExecucaoVisita
  encerramento?: PedidoDeEncerramento | null
  encerramentosAnteriores?: PedidoDeEncerramento[]
  paraConferir?: string[]
  /** Os que a base tirou da rota enquanto ela se fazia, e quando. */
  postosTirados?: { postoId: string; em: string }[]
  clientesIds: string[]
  postosIds: string[]
}
