/*
 * Holds the Portuguese labels for the codes stored on assets and their events, plus the fixed
 * storeroom place and the order of sectors. The maps are typed by their code unions, so adding a
 * code without a label fails to compile.
 */
import type {
  CondicaoDoBem,
  EstadoDoAtivo,
  LugarDoBem,
  MotivoDaBaixa,
  PropriedadeDoBem,
  SetorDoBem,
  TipoDeEventoDoAtivo,
  TipoDePosse,
} from '../tipos'

/**
 * agruparAtivos uses these labels as group titles, so changing one also changes the title shown
 * and may change the order between groups of equal size.
 */
export const rotulosDosEstadosDoAtivo: Readonly<Record<EstadoDoAtivo, string>> = {
  'em-uso': 'Em uso',
  disponivel: 'Disponível',
  manutencao: 'Em manutenção',
  transito: 'Em trânsito',
  extraviado: 'Extraviado',
  baixado: 'Baixado',
}

export const rotulosDaPosse: Readonly<Record<TipoDePosse, string>> = {
  posto: 'No posto',
  pessoa: 'Com a pessoa',
  almoxarifado: 'No almoxarifado',
  terceiro: 'Com terceiro',
}

/**
 * Keys are the stored event types: code elsewhere compares against 'entrega' and 'estorno', so
 * only the text on the right is free to change.
 */
export const rotulosDosEventosDoAtivo: Readonly<Record<TipoDeEventoDoAtivo, string>> = {
  entrada: 'Entrada',
  entrega: 'Entrega',
  devolucao: 'Devolução',
  transferencia: 'Transferência',
  'manutencao-envio': 'Enviado para manutenção',
  'manutencao-retorno': 'Voltou da manutenção',
  contagem: 'Conferido',
  ocorrencia: 'Ocorrência',
  baixa: 'Baixa',
  reativacao: 'Reativação',
  estorno: 'Estorno',
}

export const rotulosDaPropriedade: Readonly<Record<PropriedadeDoBem, string>> = {
  empresa: 'Da empresa',
  cliente: 'Do cliente',
  locado: 'Locado',
}

export const rotulosDaCriticidade: Readonly<Record<'A' | 'B' | 'C', string>> = {
  A: 'A — crítico',
  B: 'B — importante',
  C: 'C — comum',
}

/** Um bem só tem um almoxarifado: os outros guardam material contado em quantidade. */
export const lugarAlmoxarifado: LugarDoBem = { tipo: 'almoxarifado', id: null, nome: 'Almoxarifado' }

export const condicoesDoBem: Readonly<Record<CondicaoDoBem, string>> = {
  novo: 'Novo',
  bom: 'Bom',
  regular: 'Regular',
  ruim: 'Ruim',
  quebrado: 'Quebrado',
}

/**
 * Reasons outside this map are still displayed, by rotuloDoMotivoDaBaixa below, which checks own
 * keys so that a name such as 'toString' isn't taken for a reason.
 */
export const motivosDaBaixa: Readonly<Record<MotivoDaBaixa, string>> = {
  perda: 'Perda',
  roubo: 'Roubo ou furto',
  dano: 'Dano sem conserto',
  obsoleto: 'Obsoleto ou fim da vida útil',
  venda: 'Venda',
  doacao: 'Doação',
  devolvido: 'Devolvido ao dono',
  outro: 'Outro',
}

/** O que não está na lista aparece como foi gravado. */
export const rotuloDoMotivoDaBaixa = (motivo: string | null | undefined): string =>
  motivo && Object.hasOwn(motivosDaBaixa, motivo) ? motivosDaBaixa[motivo as MotivoDaBaixa] : (motivo ?? '')

export const rotulosDosSetores: Readonly<Record<SetorDoBem, string>> = {
  seguranca: 'Segurança e vigilância',
  ti: 'Informática e telecom',
  facilities: 'Facilities e limpeza',
  frota: 'Frota e mobilidade',
  escritorio: 'Escritório e administrativo',
}

/**
 * Differs from the key order of the labels above: facilities comes before ti. Unlike the maps, an
 * array type doesn't force every sector to be present, so a new one has to be added here by hand.
 */
export const ordemDosSetores: readonly SetorDoBem[] = ['seguranca', 'facilities', 'ti', 'frota', 'escritorio']
