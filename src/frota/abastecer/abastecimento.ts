/*
 * Turns what was typed about a fuelling into the record to be stored, and turns stored data of
 * unknown shape back into a typed `Abastecimento`. `montarAbastecimento` settles the fields that
 * depend on one another, and `lerAbastecimento` never takes a field on faith: what does not fit
 * becomes null, an empty text or a default. On top of the record stand the text for the finance
 * team and `situacaoDoReembolso`, which combines the payment method, the expense id and the
 * finance request into a single state to show.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { ehDiaIso } from '@/data/calendario/dias'
import { posicaoValida } from '@/data/mapa/posicao'
import { aparado } from '@/data/texto/basico'
import { diaNoFusoDaFrota } from '../regras/frota'
import {
  comCasas,
  comMilhares,
  inteiroEntre,
  lerFichaDita,
  numero,
  numeroBr,
  texto,
  textos,
  umDe,
} from '../regras/valores'
import { KM_MAXIMO } from '../regras/veiculo'
import { HASH } from '../regras/vistoria'
import {
  type Abastecimento,
  COMBUSTIVEIS,
  type Combustivel,
  type Motorista,
  PAGAMENTOS_DO_ABASTECIMENTO,
  type PagamentoDoAbastecimento,
  type PedidoDeReembolso,
  type PessoaDaFrota,
} from '../tipos'

/**
 * Taken from the keys of the label tables, so an id added there is also accepted on reading.
 */
const IDS_DOS_COMBUSTIVEIS = Object.keys(COMBUSTIVEIS) as Combustivel[]
const IDS_DOS_PAGAMENTOS = Object.keys(PAGAMENTOS_DO_ABASTECIMENTO) as PagamentoDoAbastecimento[]

/** O flex conta como gasolina até que se diga com o que se encheu. */
export const combustivelConhecido = (valor: unknown): Combustivel => umDe(valor, IDS_DOS_COMBUSTIVEIS, 'gasolina')

type Posicao = NonNullable<Abastecimento['geo']>

/**
 * What the caller must supply. The day, the participants and the flattened names of driver and
 * author are left out because `montarAbastecimento` derives them.
 */
export interface DadosDoAbastecimento
  extends Pick<
    Abastecimento,
    | 'veiculoId'
    | 'placa'
    | 'em'
    | 'km'
    | 'litros'
    | 'valorCentavos'
    | 'combustivel'
    | 'tanqueCheio'
    | 'fornecedor'
    | 'cupom'
    | 'fotoPainel'
    | 'fotoPainelOrigem'
    | 'fotoPainelHash'
    | 'assinado'
    | 'geo'
    | 'pagamento'
    | 'despesaCampoId'
  > {
  motorista: Motorista
  autor: PessoaDaFrota
}

/** O registro de `abastecimentos`, como nasce. */
export function montarAbastecimento({ motorista, autor, ...dados }: DadosDoAbastecimento) {
  // `motorista` and `autor` were taken out of `dados`, so the spread below does not store them as
  // objects; they go in as flat uid and name fields.
  const { em, geo, pagamento, fotoPainel, fotoPainelHash } = dados
  // The spread comes first so that the derived fields can override it. A null or negative value
  // becomes 0 centavos, and `funcionarioId` appears only when it is known, so no undefined key is
  // left in the record. A photo's origin and hash do not outlive the photo, and the expense id is
  // kept only when the driver paid.
  return {
    ...dados,
    data: diaNoFusoDaFrota(em),
    valorCentavos: Math.max(0, Math.round(dados.valorCentavos ?? 0)),
    fornecedor: aparado(dados.fornecedor, 120),
    motoristaUid: motorista.uid,
    motoristaNome: motorista.nome.slice(0, 120),
    ...(motorista.funcionarioId !== undefined && { funcionarioId: motorista.funcionarioId }),
    criadoPorUid: autor.uid,
    criadoPorNome: autor.nome.slice(0, 120),
    fotoPainelOrigem: fotoPainel ? dados.fotoPainelOrigem : null,
    fotoPainelHash: fotoPainel && fotoPainelHash && HASH.test(fotoPainelHash) ? fotoPainelHash : null,
    geo: geo && { lat: geo.lat, lng: geo.lng, precisao: geo.precisao === null ? null : Math.round(geo.precisao) },
    despesaCampoId: pagamento === 'proprio' ? dados.despesaCampoId : null,
    // O servidor o põe outra vez; aqui serve ao telefone sem sinal, que só mostra a cada um os seus.
    participantes: [...new Set([autor.uid, motorista.uid])].filter(Boolean),
  }
}

function lerPosicao(valor: unknown): Posicao | null {
  const { lat, lng, precisao } = comoMapa(valor)
  // A missing coordinate becomes NaN and not 0, because 0 is a real latitude and longitude and
  // would put the car on the map.
  const ponto = { lat: numero(lat) ?? Number.NaN, lng: numero(lng) ?? Number.NaN }
  return posicaoValida(ponto) ? { ...ponto, precisao: numero(precisao) } : null
}

function lerPedido(valor: unknown): PedidoDeReembolso | null {
  const { situacao, motivoRecusa, reembolso } = comoMapa(valor)
  // Without a textual state there is no request at all, which differs from one that waits:
  // `situacaoDoReembolso` tells the two apart.
  if (typeof situacao !== 'string') return null
  const { pago, em, por, forma, cancelado } = comoMapa(reembolso)
  const dito = (campo: unknown) => texto(campo, 120) || null
  // An unknown state is read as pending, so it can never pass for an approval. `cancelado` is
  // copied only when it is exactly true; otherwise the key is absent.
  return {
    situacao: umDe(situacao, ['aprovada', 'recusada', 'cancelada'], 'pendente'),
    motivoRecusa: texto(motivoRecusa, 500) || null,
    reembolso: reembolso
      ? {
          pago: pago === true,
          em: dito(em),
          por: dito(por),
          forma: dito(forma),
          ...(cancelado === true && { cancelado }),
        }
      : null,
  }
}

function lerLitros(valor: unknown): number | null {
  const litros = numero(valor)
  // Both limits are exclusive: 0 and 2000 give null. What passes is kept to the millilitre.
  return litros !== null && litros > 0 && litros < 2000 ? comCasas(litros, 3) : null
}

/**
 * A path that is too long is dropped whole, since a shortened one would no longer point to the
 * file.
 */
const lerCaminho = (valor: unknown): string | null =>
  typeof valor === 'string' && valor !== '' && valor.length < 400 ? valor : null

export function lerAbastecimento(dados: unknown, id: string): Abastecimento {
  const a = comoMapa(dados)
  const em = texto(a.em, 40)
  // Read before the rest because the expense id below counts only when the driver paid.
  const pagamento = umDe(a.pagamento, IDS_DOS_PAGAMENTOS, 'empresa')
  const hash = texto(a.fotoPainelHash, 65)
  // A km over the ceiling becomes null in the record, so a typing error does not turn into a
  // believable reading at the limit.
  const km = numero(a.km)
  // A valid stored day wins over the one worked out from `em`, which is only the fallback.
  return {
    id,
    veiculoId: texto(a.veiculoId, 128),
    placa: texto(a.placa, 10),
    em,
    data: ehDiaIso(a.data) ? a.data : diaNoFusoDaFrota(em),
    km: km !== null && km <= KM_MAXIMO ? inteiroEntre(km, 0, KM_MAXIMO) : null,
    litros: lerLitros(a.litros),
    valorCentavos: numero(a.valorCentavos),
    combustivel: combustivelConhecido(a.combustivel),
    tanqueCheio: a.tanqueCheio === true,
    fornecedor: texto(a.fornecedor, 120),
    motoristaUid: texto(a.motoristaUid, 128),
    motoristaNome: texto(a.motoristaNome, 120),
    ...lerFichaDita(a),
    criadoPorUid: texto(a.criadoPorUid, 128),
    criadoPorNome: texto(a.criadoPorNome, 120),
    cupom: lerCaminho(a.cupom),
    fotoPainel: lerCaminho(a.fotoPainel),
    fotoPainelOrigem: umDe(a.fotoPainelOrigem, ['camera', 'arquivo'], null),
    fotoPainelHash: HASH.test(hash) ? hash : null,
    assinado: a.assinado === true,
    geo: lerPosicao(a.geo),
    pagamento,
    despesaCampoId: (pagamento === 'proprio' && texto(a.despesaCampoId, 128)) || null,
    pedidoDeReembolso: lerPedido(a.pedidoDeReembolso),
    participantes: textos(a.participantes),
  }
}

/** A linha que o financeiro lê no pedido de reembolso. */
export function descricaoDoAbastecimento({
  placa,
  litros,
  combustivel,
  fornecedor,
  km,
}: Pick<Abastecimento, 'placa' | 'litros' | 'fornecedor' | 'km'> & { combustivel: string }): string {
  // `Object.hasOwn` is needed because `combustivel` may be any string: a plain lookup of
  // "toString" would find an inherited function instead of a label.
  const nome = Object.hasOwn(COMBUSTIVEIS, combustivel) ? COMBUSTIVEIS[combustivel as Combustivel] : 'Combustível'
  // Without litres the fuel name stands alone. Empty parts are filtered out before joining, but km
  // is compared with null, so a reading of 0 still appears as "km 0".
  return [
    `Abastecimento ${placa}`,
    litros ? `${numeroBr(litros, 3)} L de ${nome.toLowerCase()}` : nome,
    fornecedor,
    km !== null && `km ${comMilhares(km)}`,
  ]
    .filter(Boolean)
    .join(' · ')
    .slice(0, 300)
}

export type EstadoDoReembolso =
  'nao-se-aplica' | 'sem-lancamento' | 'recusado' | 'cancelado' | 'aguardando-aprovacao' | 'reembolsado' | 'a-pagar'

/**
 * `estado` is for code to decide on and `texto` for people to read. The payment fields are filled
 * only in the refunded state, and `motivo` only where there is something to explain.
 */
export interface SituacaoDoReembolso {
  estado: EstadoDoReembolso
  texto: string
  pagoEm: string | null
  pagoPor: string | null
  deOnde: string | null
  motivo: string | null
}

export function situacaoDoReembolso(
  { pagamento, despesaCampoId }: Pick<Abastecimento, 'pagamento' | 'despesaCampoId'>,
  pedido: PedidoDeReembolso | null,
): SituacaoDoReembolso {
  // Starts with all the details null, so a branch names only those it knows.
  const dizer = (estado: EstadoDoReembolso, frase: string, resto: Partial<SituacaoDoReembolso> = {}) => ({
    estado,
    texto: frase,
    pagoEm: null,
    pagoPor: null,
    deOnde: null,
    motivo: null,
    ...resto,
  })
  if (pagamento !== 'proprio') return dizer('nao-se-aplica', PAGAMENTOS_DO_ABASTECIMENTO[pagamento])
  // Two cases share this state. With no expense id nothing was ever requested, and the reason says
  // where to do it; with an id but no request yet, it is only a matter of waiting and there is no
  // reason to give.
  if (!despesaCampoId || !pedido)
    return dizer('sem-lancamento', 'A reembolsar — o lançamento ainda não chegou ao financeiro', {
      motivo: despesaCampoId ? null : 'Sem a foto do cupom, não foi pedido: o reembolso se pede em "Despesa de campo".',
    })
  const { situacao, motivoRecusa, reembolso } = pedido
  if (situacao === 'recusada') return dizer('recusado', 'Reembolso recusado', { motivo: motivoRecusa })
  if (situacao === 'cancelada') return dizer('cancelado', 'Reembolso cancelado por quem lançou')
  // Refused and cancelled are already out, so whatever is not approved is still waiting.
  if (situacao !== 'aprovada')
    return dizer('aguardando-aprovacao', 'A reembolsar — aguardando a aprovação do financeiro')
  // This must come before the check on `pago`: a cancelled bill is not paid either, and would
  // otherwise be announced as still to be paid.
  if (reembolso?.cancelado) return dizer('cancelado', 'Reembolso cancelado no Financeiro')
  // Also covers an approved request that has no bill yet, where `reembolso` is null.
  if (!reembolso?.pago) return dizer('a-pagar', 'Aprovado — a pagar no Contas a Pagar')
  return dizer('reembolsado', 'Reembolsado', { pagoEm: reembolso.em, pagoPor: reembolso.por, deOnde: reembolso.forma })
}

export const REEMBOLSO_JA_PEDIDO = 'O reembolso deste abastecimento já foi pedido: resolva-o antes no Financeiro.'

/** O pedido que espera, foi aprovado ou já se pagou: o abastecimento dele não se apaga, enquanto a conta a pagar valer. */
export const reembolsoSegura = (situacao: unknown, contaCancelada: boolean): boolean =>
  situacao === 'pendente' || (situacao === 'aprovada' && !contaCancelada)
