/*
 * Defines the two sources decided by approval limits, payments and purchases, and the judge they
 * share. The judge turns people into approvers, applies the decision rule and also knows how to
 * decide in the place of an absent person. The box needs only the yes or no of `aceita`, while
 * `decidirPelaAlcada` uses `julgar` for the reason of a refusal or the fields to write. Both go
 * through the same function, so the box and the decision follow one rule.
 */
import type { Dia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type Despesa, ORIGEM_DA_PONTE, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import type { Ator } from '@/sessao/permissoes/ator'
import { cotacaoVencedora, descricaoDaCompra } from '../../comprar/compras'
import type { Compra } from '../../comprar/tipos'
import { avisoPara } from '../../limites/avisosDePagamentoPorLimite'
import { aprovacaoDaDespesa } from '../aprovacaoPagamento'
import {
  type Aprovador,
  comoAprovador,
  decidirAprovacaoDaCompra,
  decidirAprovacaoDoPagamento,
  decidirNoLugarDe,
  type Veredito,
  valorDaCompra,
} from '../decidirAprovacao'
import type { Fonte, Juiz, Registro } from './fonte'
import { type Leitor, lerPolitica, lerRegrasDaAprovacao } from './regrasDeHoje'

interface JuizDeAlcada<R> extends Juiz<R> {
  /**
   * Takes null so that a missing record also gets a verdict, with a reason, instead of breaking
   * the caller.
   */
  julgar(registro: R | null, pessoa: Ator, ausente?: Ator): Veredito
}

/** O que se decide pelas alçadas, e por isso também por um substituto. */
export interface FonteComAlcada<R extends Registro> extends Fonte<R> {
  lerJuiz(t: Leitor, ambiente: string, registros: readonly R[], hoje: Dia): Promise<JuizDeAlcada<R>>
  /**
   * Returns just the fields to merge into the record; the caller does the writing.
   */
  recusa(assinada: { porNome: string; porUid: string; em: string; motivo: string }): object
}

function juizDeAlcada<R>(decidir: (registro: R | null, quem: Aprovador, pessoa: Ator) => Veredito): JuizDeAlcada<R> {
  // With `ausente`, the rule is handed over as a function of the approver, while `pessoa` remains
  // the one really acting. Whatever depends on the person, such as the limit notice, thus stays
  // tied to the substitute.
  const julgar = (registro: R | null, pessoa: Ator, ausente?: Ator) =>
    ausente
      ? decidirNoLugarDe(quem => decidir(registro, quem, pessoa), comoAprovador(pessoa), comoAprovador(ausente))
      : decidir(registro, comoAprovador(pessoa), pessoa)
  return { julgar, aceita: (...pedido) => julgar(...pedido).ok }
}

/**
 * Without a first approval this gives undefined, which the callers filter out before joining the
 * detail.
 */
const primeiroNivel = ({ aprovacao1 }: Despesa | Compra) => aprovacao1 && `1º nível dado por ${aprovacao1.porNome}.`

/** Uma folha são centenas de contas: com um nome próprio, a caixa as separa das outras para aprovar de uma vez. */
const quemPediu = ({ competenciaFolha, origem }: Despesa, nome: string | undefined) =>
  origem === ORIGEM_DA_PONTE && competenciaFolha
    ? [`Folha de ${mesBr(competenciaFolha)}`, nome].filter(Boolean).join(' — ')
    : nome

export const pagamentos: FonteComAlcada<Despesa & { criadoEm?: unknown }> = {
  tipo: 'pagamento',
  colecao: 'despesas',
  abertos: ['status', '==', 'Pendente'],
  // The status alone is not enough: an expense stays 'Pendente' once approved or refused, so those
  // marks are checked too. A first-level approval is not among them, and the expense goes on
  // waiting for the next one.
  espera: despesa =>
    despesa.status === 'Pendente' && !despesa.aprovadoPor && !despesa.recusaDoPagamento && !ehProvisaoDaFolha(despesa),
  descrever: (despesa, { pessoas }) => ({
    titulo: despesa.descricao || despesa.fornecedorNome || 'Despesa',
    detalhe: [despesa.referencia && `Documento ${despesa.referencia}.`, primeiroNivel(despesa)]
      .filter(Boolean)
      .join(' '),
    contraparte: despesa.fornecedorNome,
    solicitanteNome: quemPediu(despesa, pessoas.get(despesa.criadoPorUid ?? '')?.nome),
    empresaId: despesa.empresaId,
    valorCentavos: despesa.valorCentavos,
    vence: vencimentoDaDespesa(despesa),
    desde: despesa.criadoEm,
    endereco: `/app/despesas?despesa=${encodeURIComponent(despesa.id)}`,
  }),
  async lerJuiz(t, ambiente, despesas, hoje) {
    // Needs the expenses themselves, because the limit notices are looked up for them; a judge is
    // therefore valid only for the records it was read with.
    const regras = await lerRegrasDaAprovacao(t, ambiente, despesas)
    const { politica, porLimite } = regras
    return {
      ...juizDeAlcada<Despesa>((despesa, quem, pessoa) => {
        // Notices are keyed by expense id. With no entry, `porLimite` goes on undefined and no
        // limit notice enters the decision.
        const aviso = porLimite.get(despesa?.id ?? '')
        return decidirAprovacaoDoPagamento({
          ...quem,
          despesa,
          politica,
          hoje,
          porLimite: aviso && avisoPara(pessoa, aviso),
        })
      }),
      // Added to the shared judge only for payments: a pending expense may need no approval under
      // the policy, and then it does not belong in the box.
      exige: despesa => aprovacaoDaDespesa(despesa, regras).naFila,
    }
  },
  desfecho({ aprovadoPor, recusaDoPagamento, status, exclusao }) {
    // Approval and refusal were already written by `decidirPelaAlcada`; null avoids a second entry
    // for the same decision.
    if (aprovadoPor || recusaDoPagamento) return null
    // A pending expense that left without approval, refusal or cancellation is taken as paid. A
    // cancelled one is signed by `exclusao` when that exists.
    if (status !== 'Cancelada') return { decisao: 'saiu', motivo: 'A conta foi paga.' }
    return {
      decisao: 'cancelado',
      ...(exclusao && { porUid: exclusao.porUid, porNome: exclusao.por, motivo: exclusao.motivo }),
    }
  },
  // Keeps the whole signature, with date and uid, in one field, the same one `espera` looks at to
  // take the expense out of the queue.
  recusa: recusaDoPagamento => ({ recusaDoPagamento }),
}

export const compras: FonteComAlcada<Compra & { criadoEm?: unknown }> = {
  tipo: 'compra',
  colecao: 'compras',
  abertos: ['estado', '==', 'aguardando-aprovacao'],
  espera: ({ estado }) => estado === 'aguardando-aprovacao',
  descrever: compra => ({
    titulo: `${compra.numero} — ${descricaoDaCompra(compra)}`,
    detalhe: [compra.urgente && 'Urgente.', compra.justificativa, primeiroNivel(compra)].filter(Boolean).join(' '),
    contraparte: cotacaoVencedora(compra)?.fornecedorNome,
    solicitanteNome: compra.solicitanteNome || compra.criadoPorNome,
    empresaId: compra.empresaId,
    valorCentavos: valorDaCompra(compra),
    desde: compra.criadoEm,
    endereco: `/app/compras?compra=${encodeURIComponent(compra.id)}`,
  }),
  // The purchases are not needed: the policy is the same for all of them. No `exige` is defined,
  // so each purchase in this state needs a decision.
  async lerJuiz(t, ambiente, _compras, hoje) {
    const politica = await lerPolitica(t, ambiente)
    return juizDeAlcada<Compra>((compra, quem) => decidirAprovacaoDaCompra({ ...quem, compra, politica, hoje }))
  },
  // The two decided states give null because the decision already wrote its own history. A
  // purchase that went to another state without being cancelled just left.
  desfecho: ({ estado }) =>
    estado === 'aprovado' || estado === 'reprovado' ? null : { decisao: estado === 'cancelado' ? 'cancelado' : 'saiu' },
  // The change of `estado` is what takes the purchase out of the queue; the uid and the moment of
  // the refusal are not stored in the record, only in the history.
  recusa: ({ motivo, porNome }) => ({ estado: 'reprovado', motivoReprovacao: motivo, reprovadoPor: porNome }),
}
