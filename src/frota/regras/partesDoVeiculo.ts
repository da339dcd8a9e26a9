/**
 * Catalogue of what an inspection can look at: the areas of the drawn car, the damage each area
 * accepts and the items carried in it. The tables are the single source, with the id types and id
 * lists derived from their keys, so a new entry reaches both at once. Key order matters, because
 * registroDaVistoria.ts walks the id lists when it builds a record.
 */
export type GrupoDaParte = 'frente' | 'lateral' | 'traseira' | 'alto' | 'vidro' | 'luz' | 'roda'

export interface ParteDoVeiculo {
  nome: string
  grupo: GrupoDaParte
  /**
   * The damage that may be chosen for this part. It is given part by part and does not follow from
   * grupo: mirrors belong to "lateral" but use their own list instead of the bodywork one.
   */
  avarias: readonly TipoDeAvaria[]
}

/**
 * Keys are the ids used in the lists below and values are the labels shown. Renaming a key changes
 * TipoDeAvaria, while changing a label does not.
 */
export const TIPOS_DE_AVARIA = {
  amassado: 'Amassado',
  arranhao: 'Arranhão',
  pintura: 'Pintura danificada',
  quebrado: 'Quebrado',
  trincado: 'Trincado',
  solto: 'Solto ou desencaixado',
  faltando: 'Faltando',
  furado: 'Pneu furado',
  gasto: 'Pneu gasto',
  apagado: 'Não acende',
} as const
export type TipoDeAvaria = keyof typeof TIPOS_DE_AVARIA

const DA_LATARIA = ['amassado', 'arranhao', 'pintura', 'quebrado', 'solto', 'faltando'] as const
const DO_VIDRO = ['trincado', 'quebrado', 'arranhao', 'faltando'] as const
/**
 * "apagado" exists only for lights, as "furado" and "gasto" exist only for wheels.
 */
const DA_LUZ = ['quebrado', 'trincado', 'apagado', 'solto', 'faltando'] as const
const DO_RETROVISOR = ['quebrado', 'trincado', 'arranhao', 'solto', 'faltando'] as const
const DA_RODA = ['furado', 'gasto', 'amassado', 'arranhao', 'faltando'] as const

/**
 * Typing the arguments here makes a wrong group or damage id fail to compile at the line of the
 * part.
 */
const parte = (nome: string, grupo: GrupoDaParte, avarias: readonly TipoDeAvaria[]): ParteDoVeiculo => ({
  nome,
  grupo,
  avarias,
})

/** As áreas do carro desenhado, na ordem em que se confere e se grava. */
export const PARTES_DO_VEICULO = {
  parachoque_dianteiro: parte('Para-choque dianteiro', 'frente', DA_LATARIA),
  capo: parte('Capô', 'frente', DA_LATARIA),
  farol_esquerdo: parte('Farol esquerdo', 'luz', DA_LUZ),
  farol_direito: parte('Farol direito', 'luz', DA_LUZ),
  parabrisa: parte('Para-brisa', 'vidro', DO_VIDRO),
  teto: parte('Teto', 'alto', DA_LATARIA),
  paralama_dianteiro_esquerdo: parte('Para-lama dianteiro esquerdo', 'lateral', DA_LATARIA),
  porta_dianteira_esquerda: parte('Porta dianteira esquerda', 'lateral', DA_LATARIA),
  porta_traseira_esquerda: parte('Porta traseira esquerda', 'lateral', DA_LATARIA),
  lateral_traseira_esquerda: parte('Lateral traseira esquerda', 'lateral', DA_LATARIA),
  vidro_dianteiro_esquerdo: parte('Vidro dianteiro esquerdo', 'vidro', DO_VIDRO),
  vidro_traseiro_esquerdo: parte('Vidro traseiro esquerdo', 'vidro', DO_VIDRO),
  retrovisor_esquerdo: parte('Retrovisor esquerdo', 'lateral', DO_RETROVISOR),
  roda_dianteira_esquerda: parte('Roda dianteira esquerda', 'roda', DA_RODA),
  roda_traseira_esquerda: parte('Roda traseira esquerda', 'roda', DA_RODA),
  paralama_dianteiro_direito: parte('Para-lama dianteiro direito', 'lateral', DA_LATARIA),
  porta_dianteira_direita: parte('Porta dianteira direita', 'lateral', DA_LATARIA),
  porta_traseira_direita: parte('Porta traseira direita', 'lateral', DA_LATARIA),
  lateral_traseira_direita: parte('Lateral traseira direita', 'lateral', DA_LATARIA),
  vidro_dianteiro_direito: parte('Vidro dianteiro direito', 'vidro', DO_VIDRO),
  vidro_traseiro_direito: parte('Vidro traseiro direito', 'vidro', DO_VIDRO),
  retrovisor_direito: parte('Retrovisor direito', 'lateral', DO_RETROVISOR),
  roda_dianteira_direita: parte('Roda dianteira direita', 'roda', DA_RODA),
  roda_traseira_direita: parte('Roda traseira direita', 'roda', DA_RODA),
  parachoque_traseiro: parte('Para-choque traseiro', 'traseira', DA_LATARIA),
  tampa_traseira: parte('Tampa traseira', 'traseira', DA_LATARIA),
  vigia: parte('Vidro traseiro', 'vidro', DO_VIDRO),
  lanterna_esquerda: parte('Lanterna esquerda', 'luz', DA_LUZ),
  lanterna_direita: parte('Lanterna direita', 'luz', DA_LUZ),
} satisfies Record<string, ParteDoVeiculo>
/**
 * Works because the table uses satisfies: its entries are checked while the exact keys survive,
 * where a Record annotation would widen them to string.
 */
export type ParteId = keyof typeof PARTES_DO_VEICULO
/**
 * Object.keys follows the order of writing for names like these, so moving an entry in the table
 * also moves it here.
 */
export const IDS_DAS_PARTES = Object.keys(PARTES_DO_VEICULO) as ParteId[]

export const ITENS_DO_VEICULO = {
  documento: 'Documento do carro',
  chave: 'Chave',
  estepe: 'Estepe',
  macaco: 'Macaco',
  chave_de_roda: 'Chave de roda',
  triangulo: 'Triângulo',
  extintor: 'Extintor',
  cartao_combustivel: 'Cartão de combustível',
  tag_pedagio: 'Tag de pedágio',
  capacete: 'Capacete',
} as const
export type ItemDoVeiculo = keyof typeof ITENS_DO_VEICULO
export const IDS_DOS_ITENS = Object.keys(ITENS_DO_VEICULO) as ItemDoVeiculo[]
/**
 * A subset of the items above; extinguisher, fuel card, toll tag and helmet are left out.
 */
export const ITENS_PADRAO: readonly ItemDoVeiculo[] = [
  'documento',
  'chave',
  'estepe',
  'macaco',
  'chave_de_roda',
  'triangulo',
]
