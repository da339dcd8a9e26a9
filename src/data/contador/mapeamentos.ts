/*
 * Keeps the inventory of fiscal fields the accountant can fill, and derives from it which fields
 * are locked in each collection. naTela expands short rows into full entries, entraNaTrava picks
 * those that lock, and agrupar turns their paths into top-level fields and maps with subfields.
 * Writing, screens and refusal messages read these same derived lists, so a change to one row
 * reaches all three.
 */
import { TRIBUTOS, TRIBUTOS_RETIDOS, type TributoRetido } from '../base/tributosRetidos'
import { alcancesDaCentral, type NomeDoAlcance } from './alcances'

// biome-ignore lint/performance/noBarrelFile: quem lê o mapa dos campos acha aqui também de que registros eles são
export { alcanceDoRegistro, alcancesDaCentral, NOMES_DOS_ALCANCES, type NomeDoAlcance } from './alcances'

/**
 * Name of the record field that holds the stamps, one per managed field. It is locked together
 * with the fields it describes.
 */
export const gerenciadoPelaCentral = 'gerenciadoPelaCentral'
export const ajustesDaCentral = 'ajustesDaCentral'

/** A chave com que o contador publica o regime de cada empresa. */
export const CHAVE_DO_REGIME = 'cnpj.regime_tributario'

/**
 * Dots would read as a path into nested maps, so 'retencoes.pccPct' is stored under
 * 'retencoes__pccPct'. Reading and writing a stamp must use the same form.
 */
export const chaveDoSelo = (campo: string): string => campo.replaceAll('.', '__')

export const TELAS_DOS_CAMPOS = {
  empresa: 'Administração → Empresas',
  fiscal: 'Faturamento → Configuração fiscal (empresa)',
  dp: 'RH → Parâmetros do DP',
  faturamentoPadrao: 'Faturamento → Retenções padrão',
  servicos: 'Faturamento → Configuração fiscal',
  contratos: 'Comercial → Contratos',
  propostas: 'Comercial → Propostas',
  planilhas: 'Comercial → Planilha de custo',
}

export type Traducao =
  | 'campo'
  | 'digitos'
  | 'percentual'
  | 'sim_ou_nao'
  | 'regime_da_empresa'
  | 'marca_do_mei'
  | 'regime_da_proposta'
  | 'origem_da_aliquota'

/**
 * 'direta' names the key that fills the field; 'pendente' records why no key does and what it
 * waits for. The kind also decides whether the field can lock.
 */
type Derivacao = { tipo: 'direta'; chave: string } | { tipo: 'pendente'; motivo: string; etapa: string }

export interface MapeamentoDeCampo {
  id: string
  inventario: string
  alcance: NomeDoAlcance
  campo: string
  rotulo: string
  tela: string
  politica: 'materializado' | 'derivado'
  quando: 'novos_e_em_aberto' | 'vigente_hoje'
  bloqueio: readonly ('campo' | 'subcampo' | 'lista_do_servidor' | 'tela')[]
  degraus: readonly ('ambiente' | 'cnpj' | 'contrato')[]
  derivacao: Derivacao
  traducao: Traducao
  leitores: readonly string[]
  /**
   * Present only on a field that can follow the law. When marca is given, camposProtegidos
   * protects that path along with the field.
   */
  segueALei?: { vazio: 'apagar' | 'zero'; marca: string | null }
}

const DEGRAUS: Record<NomeDoAlcance, MapeamentoDeCampo['degraus']> = {
  empresas: ['cnpj'],
  config_dp: ['ambiente'],
  config_servicos_fiscais: ['ambiente'],
  contratos: ['ambiente', 'cnpj', 'contrato'],
  propostas: ['ambiente', 'cnpj'],
  planilhas_custo: ['ambiente', 'cnpj'],
}

/** `de` é a chave que preenche o campo, ou a razão por que nenhuma o preenche ainda. */
type Linha = [campo: string, rotulo: string, de: string | Derivacao, traducao?: Traducao, Partial<MapeamentoDeCampo>?]

/**
 * Expands the rows of one screen, filling from the scope and the screen what the row leaves out.
 * The number in inventario is the row's position, starting at 1, so inserting a row in the middle
 * renumbers those after it.
 */
function naTela(alcance: NomeDoAlcance, tela: keyof typeof TELAS_DOS_CAMPOS, leitores: string[], linhas: Linha[]) {
  const { colecao, doc, emAberto } = alcancesDaCentral[alcance]
  return linhas.map(([campo, rotulo, de, traducao = 'campo', outros], i): MapeamentoDeCampo => {
    // A plain string is shorthand for a direct derivation from that key.
    const derivacao: Derivacao = typeof de === 'string' ? { tipo: 'direta', chave: de } : de
    // The spread of outros comes last so that a row can override a derived value. Without
    // overrides, 'esocial.fpas' gets the locks 'subcampo' and 'tela', and its direct key makes it
    // 'materializado'.
    return {
      id: `${colecao}${doc ? `/${doc}` : ''}.${campo}`,
      inventario: `${tela}-${i + 1}`,
      alcance,
      campo,
      rotulo,
      derivacao,
      traducao,
      leitores,
      tela: TELAS_DOS_CAMPOS[tela],
      politica: derivacao.tipo === 'direta' ? 'materializado' : 'derivado',
      quando: emAberto ? 'novos_e_em_aberto' : 'vigente_hoje',
      bloqueio: [campo.includes('.') ? 'subcampo' : 'campo', 'tela'],
      degraus: DEGRAUS[alcance],
      ...outros,
    }
  })
}

/**
 * Used by rows that appear in the inventory but have no key to fill them. Being pending, they stay
 * out of the lock and the team goes on editing them.
 */
const DENTRO_DO_LIMITE: Derivacao = {
  tipo: 'pendente',
  motivo: 'É um número da empresa, dentro do limite da lei: a Base guarda só o limite.',
  etapa: 'A Central no máximo avisará quando o campo sair da faixa legal.',
}
const ISS_RETIDO: Derivacao = {
  tipo: 'pendente',
  motivo: 'O ISS depende do município da prestação e do item de serviço de cada contrato.',
  etapa: 'Espera as alíquotas de cada município na Base.',
}
const IRRF_RETIDO: Derivacao = {
  tipo: 'pendente',
  motivo: 'A alíquota do IR retido depende do tipo de serviço e de tomador.',
  etapa: 'Espera o enquadramento de cada contrato.',
}

/**
 * Feeds both the PCC rate and the field that says where the rate comes from, so the two are
 * published from one key.
 */
export const CHAVE_DA_ALIQUOTA_DO_PCC = 'retencao.csrf.aliquota_total'

/**
 * The Record type demands an entry per tax, which is why inss has an empty list: it contributes no
 * rate row here. The IRRF and ISS rates are listed but pending, so they do not lock.
 */
const ALIQUOTAS: Record<TributoRetido, Linha[]> = {
  inss: [],
  pcc: [
    [
      'retencoes.pccPct',
      'Alíquota de PIS/COFINS/CSLL',
      CHAVE_DA_ALIQUOTA_DO_PCC,
      'percentual',
      { segueALei: { vazio: 'apagar', marca: 'retencoes.seguirLei.pccPct' } },
    ],
    // Solto, este campo faria a conta ignorar a alíquota publicada.
    ['retencoes.pccPela', 'Alíquota de PIS/COFINS/CSLL', CHAVE_DA_ALIQUOTA_DO_PCC, 'origem_da_aliquota'],
  ],
  irrf: [['retencoes.irrfPct', 'Alíquota de IRRF', IRRF_RETIDO, 'percentual']],
  iss: [['retencoes.issPct', 'Alíquota de ISS', ISS_RETIDO, 'percentual']],
}

/**
 * Shared by the standard withholdings and the contracts, so both get the same fields. The
 * yes-or-no rows come first and the rates after; this order sets their inventory numbers.
 */
const RETENCOES: Linha[] = [
  ...TRIBUTOS.map((tributo): Linha => {
    const { rotulo } = TRIBUTOS_RETIDOS[tributo]
    // For pcc this gives the field 'retencoes.pccRetido', filled from the key
    // 'retencao.sofre.pcc'.
    return [`retencoes.${tributo}Retido`, `Retém ${rotulo}`, `retencao.sofre.${tributo}`, 'sim_ou_nao']
  }),
  ...TRIBUTOS.flatMap(tributo => ALIQUOTAS[tributo]),
]

/**
 * One key may fill several fields: CHAVE_DO_REGIME feeds the company, its MEI mark and the
 * proposal, each with its own translation. Adding a row with a direct key also locks its field in
 * that collection, unless its bloqueio is overridden to the screen alone.
 */
export const inventarioDaCentral: readonly MapeamentoDeCampo[] = [
  ...naTela(
    'empresas',
    'empresa',
    ['parametrosEmpresa', 'encargosDaLei', 'folha', 'retencoes', 'nfse'],
    [
      ['regimeTributario', 'Regime tributário', CHAVE_DO_REGIME, 'regime_da_empresa'],
      ['anexoSimples', 'Anexo do Simples', 'cnpj.simples.anexo'],
      ['simplesPct', 'Alíquota efetiva do Simples', 'cnpj.simples.aliquota_efetiva', 'percentual'],
      ['cnaePreponderante', 'CNAE preponderante', 'cnpj.cnae_preponderante', 'digitos'],
      ['esocial.fpas', 'Código FPAS', 'cnpj.fpas', 'digitos'],
      ['fap', 'FAP do ano', DENTRO_DO_LIMITE],
      ['issPct', 'Alíquota de ISS', ISS_RETIDO, 'percentual'],
    ],
  ),
  ...naTela(
    'empresas',
    'fiscal',
    ['nfse', 'nfseFormatos'],
    [
      ['fiscal.regime', 'É MEI', CHAVE_DO_REGIME, 'marca_do_mei'],
      ['fiscal.municipioIbge', 'Município emissor', 'cnpj.municipio_ibge', 'digitos'],
      ['fiscal.inscricaoMunicipal', 'Inscrição municipal', 'cnpj.inscricao_municipal'],
      ['fiscal.cnae', 'CNAE principal', 'cnpj.cnae_principal', 'digitos'],
      ['fiscal.pTotTribFed', 'Tributos aproximados federais', 'cnpj.carga_aproximada.federal', 'percentual'],
      ['fiscal.pTotTribEst', 'Tributos aproximados estaduais', 'cnpj.carga_aproximada.estadual', 'percentual'],
      ['fiscal.pTotTribMun', 'Tributos aproximados municipais', 'cnpj.carga_aproximada.municipal', 'percentual'],
    ],
  ),
  ...naTela('config_dp', 'faturamentoPadrao', ['retencoes', 'virada'], RETENCOES),
  ...naTela('config_servicos_fiscais', 'servicos', ['nfse'], [['municipios', 'ISS de cada município', ISS_RETIDO]]),
  ...naTela('contratos', 'contratos', ['retencoes', 'virada'], RETENCOES),
  ...naTela(
    'propostas',
    'propostas',
    ['tributosProposta'],
    [['regime', 'Regime tributário', CHAVE_DO_REGIME, 'regime_da_proposta']],
  ),
  ...naTela(
    'planilhas_custo',
    'planilhas',
    ['planilha'],
    [['tributoPct', 'Tributos sobre o faturamento', 'cnpj.tributo_sobre_faturamento', 'percentual']],
  ),
]

/**
 * A field locks only if a key fills it and some lock besides the screen applies. 'fap' is pending,
 * so it stays free even though its row has a 'campo' lock.
 */
export const entraNaTrava = ({ derivacao, bloqueio }: Pick<MapeamentoDeCampo, 'derivacao' | 'bloqueio'>): boolean =>
  derivacao.tipo !== 'pendente' && bloqueio.some(tipo => tipo !== 'tela')

/**
 * The same locked paths in two shapes: topo holds whole fields, and mapas holds the locked
 * subfields under the name of each map.
 */
export interface CamposGerenciados {
  topo: string[]
  mapas: Record<string, string[]>
}

/**
 * ['anexoSimples', 'esocial.fpas'] becomes topo ['anexoSimples', 'gerenciadoPelaCentral'] and
 * mapas {esocial: ['fpas']}. The stamp field joins only when there is some path, so an empty list
 * locks nothing at all. Repeated names are removed.
 */
function agrupar(caminhos: string[]): CamposGerenciados {
  // Only two levels count: 'retencoes.seguirLei.pccPct' protects the whole of
  // 'retencoes.seguirLei'.
  const partes = caminhos.map(caminho => caminho.split('.') as [string, string?])
  const topo = partes.flatMap(([nome, subcampo]) => (subcampo ? [] : [nome]))
  const mapas = [...new Set(partes.flatMap(([nome, subcampo]) => (subcampo ? [nome] : [])))]
  const subcampos = (mapa: string) => partes.flatMap(([nome, subcampo]) => (nome === mapa && subcampo) || [])
  return {
    topo: caminhos.length ? [...new Set([...topo, gerenciadoPelaCentral])].sort() : [],
    mapas: Object.fromEntries(
      mapas.sort((a, b) => a.localeCompare(b)).map(mapa => [mapa, [...new Set(subcampos(mapa))].sort()]),
    ),
  }
}

/**
 * Collection and doc must both match exactly. A collection whose scope has a fixed doc yields no
 * fields when doc is left null.
 */
const queTravam = (colecao: string, doc: string | null, inventario = inventarioDaCentral) =>
  inventario.filter(entrada => {
    const alcance = alcancesDaCentral[entrada.alcance]
    return alcance.colecao === colecao && alcance.doc === doc && entraNaTrava(entrada)
  })

export const camposGerenciados = (
  colecao: string,
  doc: string | null = null,
  inventario = inventarioDaCentral,
): CamposGerenciados => agrupar(queTravam(colecao, doc, inventario).map(({ campo }) => campo))

/** Os gerenciados, mais a marca que faz um deles seguir a lei. */
export const camposProtegidos = (colecao: string, doc: string | null = null): CamposGerenciados =>
  agrupar(queTravam(colecao, doc).flatMap(({ campo, segueALei }) => [campo, segueALei?.marca ?? campo]))

/**
 * Undoes the grouping, giving back paths of one or two levels, top-level fields first. Callers
 * compare paths in this form.
 */
export const caminhosDosCampos = ({ topo, mapas }: CamposGerenciados): string[] => [
  ...topo,
  ...Object.entries(mapas).flatMap(([mapa, subcampos]) => subcampos.map(subcampo => `${mapa}.${subcampo}`)),
]

/**
 * Looked up by the full path and then by its last part, which is how 'retencoes.seguirLei' finds
 * its label here. pccPct and pccPela share one label, so rotularCampos shows it once.
 */
const rotulosDosCampos: Readonly<Record<string, string | undefined>> = {
  ...Object.fromEntries(inventarioDaCentral.map(({ campo, rotulo }) => [campo, rotulo])),
  seguirLei: 'Alíquota de PIS/COFINS/CSLL',
}

/** Sem repetir, na ordem em que aparecem. */
export const rotularCampos = (caminhos: readonly string[]): string[] => [
  ...new Set(
    caminhos.map(
      caminho => rotulosDosCampos[caminho] ?? rotulosDosCampos[caminho.split('.').at(-1)!] ?? 'um campo fiscal',
    ),
  ),
]
