import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { ROTULOS_DOS_CAMPOS, textoDoCampoAlterado } from '../fatura/correcaoDaFatura'
import { comoLista } from '../fatura/leitura'
import type { Fatura } from '../tipos'

type ComPrazo = Pick<Fatura, 'dataVencimento' | 'correcoes' | 'cobrancas'>

/** Se o que se fez nesse instante foi pelo vencimento de agora. O histórico guarda-o como se lê. */
function peloVencimentoDeAgora({ dataVencimento, correcoes }: ComPrazo, instante = ''): boolean {
  const mudanca = comoLista(correcoes)
    .filter(({ em }) => em > instante)
    .flatMap(({ mudancas }) => comoLista(mudancas))
    .find(({ campo }) => campo === ROTULOS_DOS_CAMPOS.dataVencimento)
  return !mudanca || mudanca.de === textoDoCampoAlterado('dataVencimento', dataVencimento)
}

/**
 * Até quando o cliente paga, pelo que está combinado agora. O que se cobrou por outro prazo não conta como cobrado: quem faz um
 * acordo e não o cumpre volta a ouvir falar dele.
 */
export function prazoCombinado(fatura: ComPrazo, promessa: Dia | undefined) {
  const vencimento = String(fatura.dataVencimento ?? '').slice(0, 10)
  const prometido = !!vencimento && !!promessa && promessa > vencimento
  const valem = comoLista(fatura.cobrancas).filter(
    ({ em }) => peloVencimentoDeAgora(fatura, em) && (!prometido || diaNoFuso(em) > promessa),
  )
  return {
    vencimento,
    /** O dia de que se contam as etapas. */
    dia: prometido ? promessa : vencimento,
    /** De quem prometeu não se espera outro lembrete: só se cobra o atraso. */
    soOAtraso: prometido,
    feitas: new Set(valem.map(({ etapa }) => etapa)),
  }
}
