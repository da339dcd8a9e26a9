/*
 * Builds the plain objects to be stored for an inspection, its signatures and the decision on it.
 * montarVistoria copies the form field by field, trimming texts and dropping answers that do not
 * apply, and the record is born pending with its approval fields null. aprovacaoDaVistoria later
 * gives only the fields that the decision changes. Time, position and signature come from the
 * caller, and nothing is saved here.
 */
import { aparado } from '@/data/texto/basico'
import type {
  AssinaturasDaFrota,
  EntregaDoVeiculo,
  FormularioDeVistoria,
  Motorista,
  ParteDaVistoria,
  PessoaDaFrota,
  Ponto,
  PontoNoCarro,
  Vistoria,
} from '../tipos'
import { IDS_DAS_PARTES, IDS_DOS_ITENS } from './partesDoVeiculo'
import { numero } from './valores'
import { normalizarPlaca } from './veiculo'
import { finalidadeParaGravar, HASH } from './vistoria'

interface MomentoDaVistoria {
  agoraISO: string
  geo: Ponto | null
  /** A imagem vai para `frota_assinaturas`, com o mesmo id e na mesma gravação. */
  assinatura: string | null
  /**
   * Counts only together with a signature: without one the record says false even if this is true.
   */
  assinaturaGuardada?: boolean
}

/**
 * Copies just the two coordinates, so other properties of the position object stay out of the
 * record. Null passes through.
 */
const soOPonto = (geo: Ponto | null): Ponto | null => geo && { lat: geo.lat, lng: geo.lng }

/**
 * Rounds metres to three decimals: 1.23456 becomes 1.235. Adding 0 turns the -0 that rounding
 * gives for something like -0.0002 into a plain 0.
 */
const milimetros = (metros: number): number => Math.round(metros * 1000) / 1000 + 0

/**
 * Damage ticked before the part was changed to another situation is dropped. The arrays are
 * copied, so the record does not share them with the form, and ponto is left out entirely when
 * there is none.
 */
const parteParaGravar = ({ situacao, avarias, observacao, fotos, ponto }: ParteDaVistoria): ParteDaVistoria => ({
  situacao,
  avarias: situacao === 'avaria' ? [...avarias] : [],
  observacao: aparado(observacao, 500),
  fotos: [...fotos],
  ...(ponto && { ponto: ponto.map(milimetros) as PontoNoCarro }),
})

/** Cada modo só guarda os campos dele. */
function entregaParaGravar({ tipo, entrega }: FormularioDeVistoria): Partial<EntregaDoVeiculo> | null {
  // A monthly inspection hands the car to nobody, so a delivery left in the form is ignored.
  if (tipo === 'Mensal' || !entrega) return null
  const { modo, uid, nome, lugar } = entrega
  return modo === 'base'
    ? { modo, lugar: aparado(lugar, 120) }
    : { modo, uid: uid.slice(0, 128), nome: aparado(nome, 120) }
}

/** O registro de `vistorias`, como nasce. */
export function montarVistoria(
  form: FormularioDeVistoria,
  autor: Motorista,
  { agoraISO, geo, assinatura, assinaturaGuardada }: MomentoDaVistoria,
) {
  const placa = normalizarPlaca(form.placa)
  const modelo = aparado(form.modelo, 80)
  // An unreadable km stays null instead of becoming 0, which would look like a real reading.
  const km = numero(form.km)
  // Origin and hash are kept only while there is a photo, and the hash must also match HASH;
  // otherwise they are stored as null.
  const { fotoPainel, fotoPainelHash } = form
  // funcionarioId is left out when undefined but kept when null. The difference matters to quemEra
  // and estaComigo in frota.ts, which read undefined as the account holder in person. The
  // signature itself does not enter this object, only whether there is one.
  return {
    modeloVistoria: 2,
    tipo: form.tipo,
    placa,
    modelo,
    veiculo: [placa, modelo].filter(Boolean).join(' · '),
    km: km === null ? null : Math.round(km),
    combustivelPct: numero(form.combustivelPct),
    limpeza: { interna: form.limpezaInterna, externa: form.limpezaExterna },
    itensDoVeiculo: Object.fromEntries(
      IDS_DOS_ITENS.flatMap(id => {
        // An item must be both expected and answered, so an answer left over from another list of
        // items is not stored.
        const resposta = form.itensPrevistos.includes(id) && form.itensDoVeiculo[id]
        return resposta ? [[id, resposta]] : []
      }),
    ),
    partes: Object.fromEntries(
      IDS_DAS_PARTES.flatMap(id => {
        const parte = form.partes[id]
        return parte ? [[id, parteParaGravar(parte)]] : []
      }),
    ),
    veiculoId: form.veiculoId,
    modeloId: form.modeloId,
    modeloNome: form.modeloNome,
    partesPrevistas: [...form.partesPrevistas],
    itensPrevistos: [...form.itensPrevistos],
    perguntas: form.perguntas.map(({ id, texto }) => ({ id, texto })),
    respostas: Object.fromEntries(
      form.perguntas.flatMap(({ id }) => {
        // Unanswered questions get no entry here, though they remain in perguntas, so the gap can
        // still be seen.
        const resposta = form.respostas[id]
        return resposta ? [[id, { situacao: resposta.situacao, observacao: aparado(resposta.observacao, 300) }]] : []
      }),
    ),
    liberacaoKm: form.liberacaoKm,
    observacoes: aparado(form.observacoes, 2000),
    fotoPainel,
    fotoPainelOrigem: fotoPainel ? form.fotoPainelOrigem : null,
    fotoPainelHash: fotoPainel && fotoPainelHash && HASH.test(fotoPainelHash) ? fotoPainelHash : null,
    entrega: entregaParaGravar(form),
    finalidade: form.tipo === 'Retirada' && form.finalidade ? finalidadeParaGravar(form.finalidade) : null,
    geo: soOPonto(geo),
    motoristaUid: autor.uid,
    motoristaNome: autor.nome,
    ...(autor.funcionarioId !== undefined && { funcionarioId: autor.funcionarioId }),
    assinadaPeloMotorista: Boolean(assinatura),
    assinaturaGuardada: Boolean(assinatura && assinaturaGuardada),
    // O servidor o põe outra vez; aqui serve ao telefone sem sinal, que só mostra ao motorista as que têm o seu nome.
    participantes: [autor.uid],
    em: agoraISO,
    status: 'Pendente' as const,
    aprovadorUid: null,
    aprovadorNome: null,
    aprovadaEm: null,
  }
}

/** O registro de `frota_assinaturas`, gravado com a vistoria ou com o abastecimento. */
export const assinaturaDoRegistro = (
  { veiculoId, participantes }: Pick<AssinaturasDaFrota, 'veiculoId' | 'participantes'>,
  motorista: string,
): Omit<AssinaturasDaFrota, 'id'> => ({ veiculoId, participantes, motorista })

interface DecisaoDaVistoria extends PessoaDaFrota, Omit<MomentoDaVistoria, 'assinaturaGuardada'> {
  aprovada: boolean
  /**
   * Used only in a refusal; an approval leaves motivoReprovacao out. A refusal, in turn, is not
   * marked as signed even when a signature came with it.
   */
  motivo?: string
}

/** O que a confirmação, ou a recusa, muda na vistoria que esperava. */
export const aprovacaoDaVistoria = ({ aprovada, uid, nome, agoraISO, geo, assinatura, motivo }: DecisaoDaVistoria) => ({
  status: aprovada ? ('Aprovada' as const) : ('Reprovada' as const),
  aprovadorUid: uid,
  aprovadorNome: nome,
  aprovadaEm: agoraISO,
  aprovacaoGeo: soOPonto(geo),
  assinadaPeloAprovador: aprovada && Boolean(assinatura),
  ...(!aprovada && { motivoReprovacao: aparado(motivo, 500) }),
})

/**
 * The same fields aprovacaoDaVistoria can write, so a field added there has to be added here as
 * well.
 */
export const CAMPOS_DA_DECISAO: readonly (keyof Vistoria)[] = [
  'status',
  'aprovadorUid',
  'aprovadorNome',
  'aprovadaEm',
  'aprovacaoGeo',
  'assinadaPeloAprovador',
  'motivoReprovacao',
]
