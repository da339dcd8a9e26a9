/*
 * Rebuilds vehicles and fleet settings from untyped stored data, and decides which inspection
 * model applies to a vehicle. lerVeiculo and lerConfigDaFrota turn the input into a map and pass
 * its pieces to small readers, which replace what they can't read with '', null, an empty list or
 * a default. The settings reader leaves at least one model in the list and a default id taken from
 * that list. modeloDaVistoria relies on this when it joins a vehicle with the settings, and falls
 * back to the built-in models when its searches find nothing.
 */
import { isValidRenavam } from '@brazilian-utils/brazilian-utils/is-valid-renavam'
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { ehDiaIso } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { normalizarChave } from '@/data/chaves/catalogo'
import { soDigitos } from '@/data/texto/basico'
import {
  type AlocacaoDoVeiculo,
  COMBUSTIVEIS,
  type Combustivel,
  type ConfigDaFrota,
  type ConsumoPrevisto,
  type CorrecaoDeKm,
  type DocumentacaoDoVeiculo,
  type LiberacaoDeKm,
  type ModeloDeVistoria,
  type ResumoDaVistoria,
  SERVICOS_PROGRAMADOS,
  type ServicoProgramado,
  TIPOS_DE_VEICULO,
  type TipoDeVeiculo,
  type TipoDeVistoria,
  tiposDeDocumentacaoDoCarro,
  type Veiculo,
} from '../tipos'
import { IDS_DAS_PARTES, IDS_DOS_ITENS, ITENS_PADRAO } from './partesDoVeiculo'
import {
  inteiroEntre,
  lerFichaDita,
  numero,
  numeroEntre,
  osConhecidos,
  pessoas,
  soLetrasEDigitos,
  texto,
  textos,
  umDe,
} from './valores'

/** O maior hodômetro que se aceita: nenhum painel tem mais de sete algarismos. */
export const KM_MAXIMO = 9_999_999
export const MAXIMO_DO_MOTIVO = 500

export const normalizarPlaca = (placa: unknown): string => normalizarChave('placa', placa)

/**
 * The raw text is cut at 40 and the cleaned one at 17, so spaces and hyphens typed between the
 * characters don't use up the 17 places.
 */
const normalizarChassi = (chassi: unknown): string => soLetrasEDigitos(texto(chassi, 40)).slice(0, 17)

const idsDe = <T extends string>(rotulos: Readonly<Record<T, string>>) => Object.keys(rotulos) as T[]

/** Só as chaves conhecidas, e só as que o leitor aceita. */
function lerPorTipo<T extends string, V>(
  valor: unknown,
  tipos: readonly T[],
  ler: (dados: Record<string, unknown>) => V | null,
): Partial<Record<T, V>> {
  const guardados = comoMapa(valor)
  const lidos: Partial<Record<T, V>> = {}
  // Walks the known types and not the stored keys, so an unknown key can't reach the result. A
  // type whose reader gives null stays absent, which lets callers go through the entries without
  // meeting nulls.
  for (const tipo of tipos) {
    const lido = ler(comoMapa(guardados[tipo]))
    if (lido) lidos[tipo] = lido
  }
  return lidos
}

/**
 * Unlike inteiroEntre, this doesn't round: 5000.5 gives null, and so do zero and negative numbers.
 */
const inteiroAcimaDeZero = (valor: unknown): number | null =>
  Number.isSafeInteger(valor) && Number(valor) > 0 ? Number(valor) : null

export const documentacaoDoVeiculo = (dados: unknown): DocumentacaoDoVeiculo => {
  const { renavam, chassi, documentos, seguradora, apolice, programados } = comoMapa(dados)
  return {
    renavam: soDigitos(typeof renavam === 'number' ? renavam : texto(renavam, 40)).slice(0, 11),
    chassi: normalizarChassi(chassi),
    documentos: lerPorTipo(documentos, tiposDeDocumentacaoDoCarro, ({ vence, obs }) =>
      ehDiaIso(vence) ? { vence, obs: texto(obs, 200) } : null,
    ),
    seguradora: texto(seguradora, 120),
    apolice: texto(apolice, 60),
    programados: lerPorTipo(programados, idsDe(SERVICOS_PROGRAMADOS), servico => {
      const cadaKm = inteiroAcimaDeZero(servico.cadaKm)
      const cadaMeses = inteiroAcimaDeZero(servico.cadaMeses)
      const ultimoEm = ehDiaIso(servico.ultimoEm) ? servico.ultimoEm : ''
      // A service needs at least one interval, in km or in months, to be kept. The last km and
      // date may both be empty: avisosDaDocumentacao then asks for them.
      return cadaKm || cadaMeses ? { cadaKm, cadaMeses, ultimoKm: numero(servico.ultimoKm), ultimoEm } : null
    }),
  }
}

const CHASSI = /^[A-HJ-NPR-Z0-9]{17}$/

/**
 * Empty fields raise no warning, since a missing Renavam or chassis is not a wrong one. A failed
 * condition leaves false, null or '' in the list, and the last line filters these out and removes
 * repeated sentences.
 */
export function avisosDaDocumentacao({ renavam, chassi, programados }: DocumentacaoDoVeiculo): string[] {
  const avisos = [
    renavam &&
      !isValidRenavam(renavam) &&
      'O Renavam não confere (o último dígito é a conta dos outros dez): confira no CRLV.',
    chassi && !CHASSI.test(chassi) && 'O chassi tem 17 letras e números, sem I, O e Q: confira no CRLV.',
    ...Object.entries(programados).flatMap(([tipo, { cadaKm, cadaMeses, ultimoKm, ultimoEm }]) => {
      const rotulo = SERVICOS_PROGRAMADOS[tipo as ServicoProgramado]
      // Either the last km or the last date is enough to silence both warnings. With neither, a
      // service that has cadaKm 9000 and cadaMeses 6 yields two sentences, one for each interval.
      if (ultimoKm !== null || ultimoEm) return []
      return [
        cadaKm && `${rotulo}: diga quando foi a última (o km ou a data) para o sistema contar a próxima.`,
        cadaMeses && `${rotulo}: diga a data da última.`,
      ]
    }),
  ]
  return [...new Set(avisos.filter(aviso => typeof aviso === 'string' && aviso !== ''))] as string[]
}

const enderecoSeguro = (valor: unknown): string => {
  const endereco = texto(valor, 400)
  // canParse comes first because the URL constructor throws on text that is not an address. Other
  // schemes, such as http: or javascript:, give ''.
  return URL.canParse(endereco) && new URL(endereco).protocol === 'https:' ? endereco : ''
}

export function lerConsumoPrevisto(valor: unknown): ConsumoPrevisto {
  const { porCombustivel, fonte, fonteUrl, cidadePct } = comoMapa(valor)
  // Zero becomes null as well, so a fuel whose city and road figures are both zero is left out of
  // porCombustivel.
  const kmPorLitro = (rendimento: unknown) => numero(rendimento) || null
  return {
    porCombustivel: lerPorTipo(porCombustivel, idsDe<Combustivel>(COMBUSTIVEIS), dados => {
      const cidade = kmPorLitro(dados.cidade)
      const estrada = kmPorLitro(dados.estrada)
      return cidade || estrada ? { cidade, estrada } : null
    }),
    fonte: texto(fonte, 200),
    fonteUrl: enderecoSeguro(fonteUrl),
    cidadePct: inteiroEntre(cidadePct, 0, 100) ?? 70,
  }
}

function alocacaoDoVeiculo(valor: unknown, postoId: string): AlocacaoDoVeiculo | null {
  const alocacao = comoMapa(valor)
  // The allocation is a copy of the names valid for one posto. When its postoId differs from the
  // vehicle's, the whole copy is dropped, so the names of one posto are not shown beside the id of
  // another.
  if (!postoId || alocacao.postoId !== postoId) return null
  return {
    postoId,
    postoNome: texto(alocacao.postoNome, 120),
    clienteId: texto(alocacao.clienteId, 128),
    clienteNome: texto(alocacao.clienteNome, 160),
    contratoId: texto(alocacao.contratoId, 128),
    contratoNumero: texto(alocacao.contratoNumero, 60),
    contratoPor: umDe(alocacao.contratoPor, ['posto', 'cliente'], ''),
    desde: texto(alocacao.desde, 40),
    porNome: texto(alocacao.porNome, 120),
  }
}

/** Um instante guardado volta como está: texto, ou a hora que o servidor pôs. */
const comoGuardado = <T>(valor: unknown): T | null => (paraMs(valor) === null ? null : (valor as T))

/**
 * Corrections without a reason or an author uid are dropped. The rest go newest first, and an
 * unreadable date counts as 0, which puts it after those dated later than 1970. The sort works on
 * the array made by map, so the stored list keeps its order.
 */
const historicoDeKm = (valor: unknown): CorrecaoDeKm[] =>
  comoLista(valor)
    .map(comoMapa)
    .map(({ de, para, motivo, porUid, porNome, em }) => ({
      de: numero(de) ?? 0,
      para: numero(para) ?? 0,
      motivo: texto(motivo, MAXIMO_DO_MOTIVO),
      porUid: texto(porUid, 128),
      porNome: texto(porNome, 120),
      em: comoGuardado<CorrecaoDeKm['em']>(em) ?? '',
    }))
    .filter(({ motivo, porUid }) => motivo && porUid)
    .sort((a, b) => (paraMs(b.em) ?? 0) - (paraMs(a.em) ?? 0))

/** A de um veículo diz quem liberou; a que uma vistoria traz pode já não dizer. */
export function lerLiberacaoDeKm(valor: unknown): LiberacaoDeKm | null {
  const { porUid, porNome, motivo, em } = comoMapa(valor)
  // The reason is what makes a release exist. An empty porUid is let through here, and lerVeiculo
  // does the stricter check for the release kept on a vehicle.
  if (typeof motivo !== 'string' || !motivo) return null
  return {
    porUid: texto(porUid, 128),
    porNome: texto(porNome, 120),
    motivo: texto(motivo, MAXIMO_DO_MOTIVO),
    em: comoGuardado<LiberacaoDeKm['em']>(em) ?? '',
  }
}

function lerResumo(valor: unknown): ResumoDaVistoria | null {
  const resumo = comoMapa(valor)
  const { id, em, tipo, km, motoristaNome, motoristaUid } = resumo
  if (typeof id !== 'string') return null
  return {
    id,
    em: texto(em, 40),
    tipo: texto(tipo, 20),
    km: numero(km) ?? 0,
    motoristaNome: texto(motoristaNome, 120),
    motoristaUid: texto(motoristaUid, 128),
    ...lerFichaDita(resumo),
  }
}

/**
 * Missing, negative or unreadable counts become 0, and fractions are rounded: 1200.4 gives 1200.
 */
const quantas = (valor: unknown): number => inteiroEntre(valor, 0, Number.MAX_SAFE_INTEGER) ?? 0

/**
 * The id comes from the caller, and an id inside the data is ignored. The documentation fields are
 * read from the same flat record but returned nested under documentacao, so this result does not
 * have the shape of its input. Any situacao other than 'inativo' is read as 'ativo'.
 */
export function lerVeiculo(dados: unknown, id: string): Veiculo {
  const v = comoMapa(dados)
  const manutencao = comoMapa(v.manutencao)
  // Read once, so the postoId returned and the one the allocation is compared with are the same
  // cut text.
  const postoId = texto(v.postoId, 128)
  const tanque = numeroEntre(v.tanqueLitros, 0, 2000)
  const liberacaoKm = lerLiberacaoDeKm(v.liberacaoKm)
  return {
    id,
    placa: normalizarPlaca(v.placa),
    modelo: texto(v.modelo, 80),
    cor: texto(v.cor, 40),
    ano: inteiroEntre(v.ano, 1950, 2100),
    tipo: umDe(v.tipo, idsDe<TipoDeVeiculo>(TIPOS_DE_VEICULO), 'carro'),
    empresaId: texto(v.empresaId, 128),
    postoId,
    alocacao: alocacaoDoVeiculo(v.alocacao, postoId),
    situacao: umDe(v.situacao, ['inativo'], 'ativo'),
    modeloVistoriaId: texto(v.modeloVistoriaId, 80),
    desenhoId: texto(v.desenhoId, 40),
    recebedoresUids: textos(v.recebedoresUids),
    recebedores: pessoas(v.recebedores),
    ultimaMensal: lerResumo(v.ultimaMensal),
    manutencao: {
      abertas: quantas(manutencao.abertas),
      avisos: quantas(manutencao.avisos),
      desde: texto(manutencao.desde, 40),
      motivo: texto(manutencao.motivo, 200),
    },
    documentacao: documentacaoDoVeiculo(v),
    categoriaCnh: umDe(v.categoriaCnh, ['A', 'B', 'C', 'D', 'E'], ''),
    responsaveisMensalUids: textos(v.responsaveisMensalUids),
    responsaveisMensal: pessoas(v.responsaveisMensal),
    criadoEm: comoGuardado<Exclude<Veiculo['criadoEm'], null>>(v.criadoEm),
    kmAtual: quantas(v.kmAtual),
    kmAtualEm: texto(v.kmAtualEm, 40),
    ultimaVistoria: lerResumo(v.ultimaVistoria),
    liberacaoKm: liberacaoKm?.porUid ? liberacaoKm : null,
    historicoKm: historicoDeKm(v.historicoKm),
    observacoes: texto(v.observacoes, 1000),
    marca: texto(v.marca, 60),
    combustivel: texto(v.combustivel, 20) || 'flex',
    tanqueLitros: tanque || null,
    centroCustoId: texto(v.centroCustoId, 128),
    consumoPrevisto: lerConsumoPrevisto(v.consumoPrevisto),
  }
}

const ID_DO_MODELO = /^[\w-]{1,40}$/

/**
 * Spreading this copies the references, not the lists: ENTREGA and MENSAL share the same partes
 * and itens arrays, and changing one in place would change the other.
 */
const DA_CASA = {
  partes: [...IDS_DAS_PARTES],
  itens: [...ITENS_PADRAO],
  perguntas: [],
  partesJaOk: false,
  itensJaOk: false,
  ativo: true,
}

const ENTREGA: ModeloDeVistoria = {
  ...DA_CASA,
  id: 'entrega',
  nome: 'Retirada e devolução',
  descricao: 'O carro inteiro, a cada troca de mãos.',
}
/**
 * modeloDaVistoria finds this model by its id in the settings. A stored list with an active
 * 'mensal' therefore replaces these questions with its own.
 */
const MENSAL: ModeloDeVistoria = {
  ...DA_CASA,
  id: 'mensal',
  nome: 'Vistoria mensal',
  descricao: 'O carro inteiro e o que só se vê com calma.',
  perguntas: [
    { id: 'luzes-do-painel', texto: 'O painel está sem luzes de alerta acesas?' },
    { id: 'fluidos', texto: 'O óleo e a água estão no nível?' },
    { id: 'pneus', texto: 'Os pneus estão calibrados, também o estepe?' },
  ],
}
/** O desenho é o de um carro: de uma moto, só se conferem as partes que ela também tem. */
const MOTO: ModeloDeVistoria = {
  ...DA_CASA,
  id: 'moto',
  nome: 'Motocicleta',
  descricao: 'Rodas, luzes e retrovisores.',
  partes: [
    'farol_esquerdo',
    'retrovisor_esquerdo',
    'roda_dianteira_esquerda',
    'roda_traseira_esquerda',
    'retrovisor_direito',
    'lanterna_esquerda',
  ],
  itens: ['documento', 'chave', 'capacete'],
}
/**
 * The order matters: with no stored models and no valid choice, the first active one, ENTREGA,
 * becomes the default.
 */
export const MODELOS_DA_CASA: readonly ModeloDeVistoria[] = [ENTREGA, MENSAL, MOTO]

function lerModeloDeVistoria(valor: unknown): ModeloDeVistoria | null {
  const m = comoMapa(valor)
  // The same rule serves model ids and question ids: 1 to 40 letters without accents, digits,
  // underscores or hyphens. 'sem id válido!' fails on its spaces, the accent and the exclamation
  // mark.
  const ehId = (id: unknown): id is string => typeof id === 'string' && ID_DO_MODELO.test(id)
  if (!ehId(m.id)) return null
  // Parts and items not listed stay empty and are not filled from DA_CASA, so a model stored with
  // just an id asks for nothing. Questions are filtered before the cut at 30, so unreadable ones
  // don't take up places. ativo is true unless stored as false.
  return {
    id: m.id,
    nome: texto(m.nome, 60) || 'Modelo',
    descricao: texto(m.descricao, 300),
    partes: osConhecidos(m.partes, IDS_DAS_PARTES),
    itens: osConhecidos(m.itens, IDS_DOS_ITENS),
    perguntas: comoLista(m.perguntas)
      .map(comoMapa)
      .flatMap(({ id, texto: pergunta }) =>
        ehId(id) && typeof pergunta === 'string' && pergunta.trim() ? { id, texto: pergunta.slice(0, 160) } : [],
      )
      .slice(0, 30),
    partesJaOk: m.partesJaOk === true,
    itensJaOk: m.itensJaOk === true,
    ativo: m.ativo !== false,
  }
}

export const VENCIMENTOS_PADRAO: ConfigDaFrota['vencimentos'] = { dias: 30, km: 1000 }

export function lerConfigDaFrota(dados: unknown): ConfigDaFrota {
  const c = comoMapa(dados)
  const mensal = comoMapa(c.mensal)
  const vencimentos = comoMapa(c.vencimentos)
  const guardados = comoLista(c.modelos).flatMap(m => lerModeloDeVistoria(m) ?? [])
  // One readable stored model is enough to replace the whole built-in list; the two are not
  // merged. The list can't end up empty, which is what makes modelos[0]! valid below when no model
  // is active.
  const modelos = guardados.length ? guardados : [...MODELOS_DA_CASA]
  const ativos = modelos.filter(({ ativo }) => ativo)
  // Needed before the object is built because it limits the notice: an interval of 7 allows up to
  // 6 days, one of 30 allows up to 15. The smallest interval is 7, so the default notice of 5 fits
  // even there.
  const intervaloDias = inteiroEntre(mensal.intervaloDias, 7, 120) ?? 30
  return {
    recebedoresUids: textos(c.recebedoresUids),
    recebedores: pessoas(c.recebedores),
    modelos,
    toleranciaConsumoPct: inteiroEntre(c.toleranciaConsumoPct, 0, 60) ?? 15,
    mensal: {
      intervaloDias,
      avisoAntesDias: inteiroEntre(mensal.avisoAntesDias, 0, Math.min(15, intervaloDias - 1)) ?? 5,
      responsaveisUids: textos(mensal.responsaveisUids),
      responsaveis: pessoas(mensal.responsaveis),
    },
    vencimentos: {
      dias: inteiroEntre(vencimentos.dias, 1, 120) ?? VENCIMENTOS_PADRAO.dias,
      km: inteiroEntre(vencimentos.km, 100, 20_000) ?? VENCIMENTOS_PADRAO.km,
    },
    modeloPadraoId: (ativos.find(({ id }) => id === c.modeloPadraoId) ?? ativos[0] ?? modelos[0]!).id,
  }
}

/** O que se confere neste carro. A mensal tem o seu modelo: o que se escolheu para o carro é o da troca de mãos. */
export function modeloDaVistoria(
  tipo: TipoDeVistoria,
  veiculo: Pick<Veiculo, 'modeloVistoriaId' | 'tipo'>,
  { modelos, modeloPadraoId }: Pick<ConfigDaFrota, 'modelos' | 'modeloPadraoId'>,
): ModeloDeVistoria {
  // An inactive model is treated as missing, so a vehicle that still points to one moves on to the
  // next choice.
  const ativo = (id: string) => modelos.find(m => m.id === id && m.ativo)
  // Motorcycles skip the monthly model, whose parts are those of a whole car. If the settings have
  // no active 'mensal', a car's monthly inspection uses the model chosen for that car, then the
  // default.
  const daMensal = tipo === 'Mensal' && veiculo.tipo !== 'moto' ? ativo(MENSAL.id) : undefined
  const doCarro = daMensal ?? ativo(veiculo.modeloVistoriaId)
  if (doCarro) return doCarro
  if (veiculo.tipo === 'moto') return ativo(MOTO.id) ?? MOTO
  // No check for active here: when all the models are inactive, the default id is that of an
  // inactive one, and it is still preferred to ENTREGA.
  return modelos.find(m => m.id === modeloPadraoId) ?? ENTREGA
}

/** Para escolher um carro numa lista. */
export const opcoesDosCarros = (veiculos: readonly Pick<Veiculo, 'id' | 'placa' | 'modelo'>[]) =>
  veiculos.map(({ id, placa, modelo }) => ({ id, nome: [placa, modelo].filter(Boolean).join(' · ') || 'Sem placa' }))
