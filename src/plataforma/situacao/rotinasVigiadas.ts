export interface RotinaVigiada {
  /** O nome do arquivo dela. */
  id: string
  rotulo: string
  /** Quanto pode passar entre duas vezes: a folga cobre o servidor que estava desligado à noite. */
  limiteHoras: number
}

const UM_DIA = 26

/** As rotinas cuja falta alguém sentiria: a folha, o dinheiro, o governo e quem está na rua. */
export const ROTINAS_VIGIADAS: readonly RotinaVigiada[] = [
  { id: 'alarmeDeFalta', rotulo: 'Aviso de quem não chegou ao posto', limiteHoras: 1 },
  { id: 'repetirAlarmes', rotulo: 'Alarmes das rondas', limiteHoras: 1 },
  { id: 'saudeDosRelogios', rotulo: 'Situação dos relógios de ponto', limiteHoras: 1 },
  { id: 'chamarAFilaDoEsocial', rotulo: 'Fila do eSocial', limiteHoras: 1 },
  { id: 'consultarAsNotas', rotulo: 'Consulta das notas fiscais', limiteHoras: 1 },
  { id: 'filaDoWhatsApp', rotulo: 'Fila do WhatsApp', limiteHoras: 1 },
  { id: 'assinaturas', rotulo: 'Lembretes e prazos das assinaturas', limiteHoras: 3 },
  { id: 'valoresDoDia', rotulo: 'Valores do contador que começam a valer', limiteHoras: UM_DIA },
  { id: 'postosDoContrato', rotulo: 'Postos do contrato que passa a outro cliente', limiteHoras: UM_DIA },
  { id: 'lancarContasFixas', rotulo: 'Contas fixas do mês', limiteHoras: UM_DIA },
  { id: 'sincronizarBancos', rotulo: 'Extratos dos bancos', limiteHoras: UM_DIA },
  { id: 'documentosVencendo', rotulo: 'Avisos de documentos vencendo', limiteHoras: UM_DIA },
  { id: 'usoDosDados', rotulo: 'Fechamento do fluxo de dados', limiteHoras: UM_DIA },
  // Não roda aos domingos.
  { id: 'reguaDeCobranca', rotulo: 'Cobrança dos clientes', limiteHoras: 50 },
  { id: 'faturarOMes', rotulo: 'Faturamento mensal dos contratos', limiteHoras: 32 * 24 },
]

/** Documento de `rotinas`, com o nome da rotina. */
export interface AndamentoDaRotina {
  /** Quando o servidor a viu pela primeira vez, em milissegundos. */
  desde?: unknown
  ultimaRodadaEm?: unknown
}

export type SituacaoDaRotina = 'emDia' | 'atrasado' | 'nuncaRodou'

export interface RotinaJulgada extends RotinaVigiada {
  situacao: SituacaoDaRotina
  /** Nulo quando nunca rodou. */
  horasSemRodar: number | null
}

const MS_POR_HORA = 3_600_000

export function julgarRotina(rotina: RotinaVigiada, andamento: AndamentoDaRotina, agoraMs: number): RotinaJulgada {
  const { desde, ultimaRodadaEm } = andamento
  const ultima = typeof ultimaRodadaEm === 'string' ? Date.parse(ultimaRodadaEm) : Number.NaN
  const limite = rotina.limiteHoras * MS_POR_HORA
  if (Number.isNaN(ultima)) {
    // Uma instalação nova ainda não deve nada.
    const esperando = typeof desde === 'number' && agoraMs - desde <= limite
    return { ...rotina, situacao: esperando ? 'emDia' : 'nuncaRodou', horasSemRodar: null }
  }
  return {
    ...rotina,
    situacao: agoraMs - ultima > limite ? 'atrasado' : 'emDia',
    horasSemRodar: Math.floor((agoraMs - ultima) / MS_POR_HORA),
  }
}
