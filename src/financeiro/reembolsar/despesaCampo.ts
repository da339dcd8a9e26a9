/*
 * Holds the rules of a field expense from submission to decision, as functions that read and write
 * no database. An expense is checked, normalised and built as pending; from there it is cancelled,
 * refused or approved, and approval also turns it into a payable account. The decision functions
 * return only the fields to change, and the caller writes them. Screens and server share these
 * rules, so both refuse for the same reasons with the same words.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import type { LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { inteiroPositivo } from '@/data/texto/numeros'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { DespesaDeCampo, FotoDaDespesaDeCampo } from './tipos'

const tipo = (id: string, rotulo: string, ajuda: string, categoriaId: string, pedePosto = false) => ({
  id,
  rotulo,
  ajuda,
  categoriaId,
  pedePosto,
})

/**
 * `outro` must stay last: the lookup below falls back to the final entry for an id it does not
 * know.
 */
export const TIPOS_DE_DESPESA_DE_CAMPO = [
  tipo('combustivel', 'Combustível', 'Abastecimento do carro da supervisão', 'des-veiculos'),
  tipo('pedagio-estacionamento', 'Pedágio / estacionamento', 'Da rota da noite', 'des-veiculos'),
  tipo(
    'material',
    'Material de emergência',
    'Lanterna, pilha, cadeado, material de limpeza comprado na hora',
    'cus-material',
    true,
  ),
  tipo(
    'servico-emergencial',
    'Serviço emergencial',
    'Chaveiro, eletricista, borracheiro — o que não podia esperar',
    'cus-material',
    true,
  ),
  tipo('transporte', 'Transporte / aplicativo', 'Corrida para render posto ou levar equipe', 'cus-supervisao', true),
  tipo('outro', 'Outro', 'Descreva no campo abaixo — o financeiro classifica', 'des-outras'),
]

export const tipoDaDespesaCampo = (id: string) =>
  TIPOS_DE_DESPESA_DE_CAMPO.find(um => um.id === id) ?? TIPOS_DE_DESPESA_DE_CAMPO.at(-1)!

const ROTULOS_DA_DESPESA_DE_CAMPO: Record<DespesaDeCampo['situacao'], string> = {
  pendente: 'Aguardando aprovação',
  aprovada: 'Aprovada — foi para o Contas a Pagar',
  recusada: 'Recusada',
  cancelada: 'Cancelada por quem lançou',
}

/**
 * The cancelled reimbursement speaks only while the expense is approved; in any other state the
 * flag is ignored and the plain label is shown.
 */
export const respostaDoFinanceiro = ({ situacao, reembolsoCancelado }: DespesaDeCampo): string =>
  situacao === 'aprovada' && reembolsoCancelado
    ? 'O financeiro cancelou o reembolso — fale com ele'
    : ROTULOS_DA_DESPESA_DE_CAMPO[situacao]

type Gasto = Pick<DespesaDeCampo, 'valorCentavos' | 'descricao' | 'data' | 'qtdFotos'>
type Envio = Pick<DespesaDeCampo, 'porUid' | 'porNome'> & { emISO: string }

/**
 * Each key holds a message, or false when the field is fine. The photo test is written as
 * `!(qtdFotos > 0)` so that a missing or NaN count fails too, which `qtdFotos <= 0` would let
 * through.
 */
export const errosDaDespesaCampo = ({ valorCentavos, descricao, data, qtdFotos }: Gasto) => ({
  valorCentavos: !inteiroPositivo(valorCentavos) && 'Informe quanto você gastou.',
  descricao: !descricao?.trim() && 'Escreva o que foi comprado — o financeiro precisa saber o que está pagando.',
  data: !ehDiaIso(data) && 'Informe o dia do gasto.',
  fotos: !(qtdFotos > 0) && 'Fotografe o comprovante. Sem ele o financeiro não consegue lançar a despesa.',
})

export const validarDespesaCampo = (gasto: Gasto): string | null => primeiroErro(errosDaDespesaCampo(gasto))

/**
 * Whatever else comes in `gasto` passes through, but the fields after the spread win: a new
 * expense is pending whatever the caller sent, and its category comes from the type. A photo count
 * of 2.7 becomes 2 and -1 becomes 0; empty post fields become null, and only the two coordinates
 * of `geo` are kept.
 */
export const montarDespesaCampo = ({
  emISO,
  geo,
  ...gasto
}: Envio & Gasto & { tipo: string } & Partial<Pick<DespesaDeCampo, 'postoId' | 'postoNome' | 'geo'>>): Omit<
  DespesaDeCampo,
  'id'
> => ({
  ...gasto,
  em: emISO,
  valorCentavos: inteiroPositivo(gasto.valorCentavos),
  categoriaId: tipoDaDespesaCampo(gasto.tipo).categoriaId,
  postoId: gasto.postoId || null,
  postoNome: gasto.postoNome || null,
  descricao: gasto.descricao.trim(),
  geo: geo ? { lat: geo.lat, lng: geo.lng } : null,
  qtdFotos: Math.max(0, Math.trunc(gasto.qtdFotos)),
  situacao: 'pendente',
})

export const montarFotoDaDespesaCampo = ({
  emISO,
  ...foto
}: Envio & Pick<FotoDaDespesaDeCampo, 'despesaCampoId' | 'dataUrl'>): Omit<FotoDaDespesaDeCampo, 'id'> => ({
  ...foto,
  em: emISO,
})

/**
 * The company recorded on the expense beats the one of the person; an empty string means neither
 * is known.
 */
export const empresaDeQuemGastou = ({ empresaId, empresaDaPessoa }: Partial<DespesaDeCampo>): string =>
  empresaId || empresaDaPessoa || ''

export const cancelarDespesaCampo = (canceladaEm: string) => ({ situacao: 'cancelada' as const, canceladaEm })

/**
 * Oldest first, comparing the ISO instants as text. The filter has already made a new array, so
 * sorting leaves the caller's list untouched.
 */
export const pendentesDeCampo = (lista: readonly DespesaDeCampo[]): DespesaDeCampo[] =>
  lista.filter(({ situacao }) => situacao === 'pendente').sort((a, b) => String(a.em).localeCompare(b.em))

export const totalPendenteDeCampo = (lista: readonly DespesaDeCampo[]): number =>
  pendentesDeCampo(lista).reduce((total, { valorCentavos }) => total + inteiroPositivo(valorCentavos), 0)

/** Sai do id do gasto: aprovado duas vezes, daria na mesma conta. */
export const idDoReembolso = (despesaCampoId: string): string => `campo_${despesaCampoId}`

interface Aprovacao {
  /**
   * Absent or empty means not chosen, and the expense's own category is used.
   */
  categoriaId?: string
  centroCustoId?: string
  /** O vencimento do reembolso. */
  em: Dia
  por: string
}

/**
 * The category is the first non-empty one of decision, expense and type: with '' in the decision
 * and `des-veiculos` in the expense, the account gets `des-veiculos`. The chosen cost centre
 * counts only without a post. The description is cut at 180 characters, label included, and due
 * date and forecast both take the decided day.
 */
export function despesaDaDespesaCampo(
  gasto: DespesaDeCampo,
  decisao: Aprovacao,
): LancamentoDaDespesa & { status: 'Pendente' } {
  const { rotulo, categoriaId } = tipoDaDespesaCampo(gasto.tipo)
  const { postoId, porNome } = gasto
  return {
    descricao: `${rotulo} — ${gasto.descricao}`.slice(0, 180),
    valorCentavos: inteiroPositivo(gasto.valorCentavos),
    categoriaId: decisao.categoriaId || gasto.categoriaId || categoriaId,
    ...(postoId ? { postoId } : decisao.centroCustoId && { centroCustoId: decisao.centroCustoId }),
    fornecedorNome: porNome,
    dataCompetencia: gasto.data,
    dataVencimento: decisao.em,
    previstoPara: decisao.em,
    status: 'Pendente',
    observacao: `Lançada no app de campo por ${porNome} em ${gasto.data}; aprovada por ${decisao.por}.`,
    origemCampo: { despesaCampoId: gasto.id, porNome, em: gasto.em },
  }
}

type Decisao = { em: string; por: string }

/**
 * Also clears any refusal reason and cancelled mark, so neither outlives the approval.
 */
export const aprovarDespesaCampo = ({
  em,
  por,
  despesaId,
}: Decisao & { despesaId: string }): Partial<DespesaDeCampo> => ({
  situacao: 'aprovada',
  decididaEm: em,
  decididaPor: por,
  despesaId,
  motivoRecusa: null,
  reembolsoCancelado: false,
})

export const recusaSemMotivo = (motivo: string): string | null =>
  motivo.trim() ? null : 'Diga por que está recusando — quem gastou precisa saber.'

/**
 * Without a reason the patch is empty and `recusa` carries the sentence, so the caller must look
 * at `recusa` before writing. A reason made only of spaces counts as none.
 */
export function recusarDespesaCampo({ em, por, motivo }: Decisao & { motivo: string }) {
  const recusa = recusaSemMotivo(motivo)
  const patch: Partial<DespesaDeCampo> = recusa
    ? {}
    : { situacao: 'recusada', decididaEm: em, decididaPor: por, motivoRecusa: motivo.trim(), despesaId: null }
  return { recusa, patch }
}

/**
 * Null means the decision may go ahead. The state comes first, so a settled expense is reported as
 * such even to the person who spent.
 */
export function impedimentoDaDecisao(gasto: DespesaDeCampo, uid: string, quemLancaNaoAprova: boolean): string | null {
  if (gasto.situacao !== 'pendente')
    return `Esta despesa não espera mais decisão: ${ROTULOS_DA_DESPESA_DE_CAMPO[gasto.situacao]}.`
  return quemLancaNaoAprova && gasto.porUid === uid ? 'Quem gastou não decide o próprio reembolso.' : null
}
