/*
 * Shows the approve and reject buttons for a payment or a purchase order, or nothing when the
 * person has no decision to make. Each component decides whether to appear and builds two actions,
 * which Botoes runs through useGravacao. An action writes through decidirPagamento or
 * decidirCompra and answers with the sentence to show, while a rejection first asks for a reason
 * within the shared length limits.
 */
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { MAXIMO_DA_RECUSA, MINIMO_DA_RECUSA } from '@/data/texto/motivoDaRecusa'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { SituacaoDaAprovacao } from './aprovacaoPagamento'
import { idNaCaixa } from './caixa/caixa'
import { decidirCompra, decidirPagamento } from './decidir'
import { type CompraADecidir, comoAprovador, decidirAprovacaoDaCompra } from './decidirAprovacao'
import { useOQueEuDecido, usePolitica } from './useAprovacao'

/** Responde o aviso do que fez; nada, se a pessoa desistiu. */
type Gesto = () => Promise<string | null>

const RECUSA = { tom: 'atencao', minimo: MINIMO_DA_RECUSA, maximo: MAXIMO_DA_RECUSA } as const

const frase = (erro: unknown, verbo: string) => `Não consegui ${verbo}: ${mensagemDeErro(erro)}`

/**
 * Both buttons share one gravando, so while an approval is being written the rejection is blocked
 * too, and the other way round.
 */
function Botoes({ aprovar, recusar, dica }: { aprovar: Gesto; recusar: Gesto; dica?: string }) {
  const { gravar, gravando } = useGravacao({ frase })
  return (
    <>
      <Botao variante="escritorio" title={dica} disabled={gravando} onClick={() => gravar(aprovar, 'aprovar')}>
        Aprovar
      </Botao>
      <Botao variante="escritorio" disabled={gravando} onClick={() => gravar(recusar, 'recusar')}>
        Recusar
      </Botao>
    </>
  )
}

export function AprovarPagamento({ despesa, situacao }: { despesa: Despesa; situacao: SituacaoDaAprovacao }) {
  // Being in the queue is not enough: the situation must also say that this person may approve.
  if (!situacao.naFila || !situacao.possoAprovar) return null
  const nome = despesa.descricao || despesa.fornecedorNome || 'Despesa'

  async function aprovar() {
    // primeiroNivel tells that this approval was the first of two, so the message must not
    // announce the payment as released.
    const { primeiroNivel } = await decidirPagamento(despesa, 'aprovar')
    return primeiroNivel
      ? `${nome}: 1º nível aprovado — falta o 2º nível (outra pessoa) para liberar o pagamento.`
      : `${nome}: aprovado — já pode ser pago.`
  }

  async function recusar() {
    const motivo = await pedirTexto({
      ...RECUSA,
      titulo: 'Recusar este pagamento?',
      detalhes: [
        { rotulo: 'Conta', valor: nome },
        { rotulo: 'Fornecedor', valor: despesa.fornecedorNome || '—' },
        { rotulo: 'Valor', valor: formatarCentavos(despesa.valorCentavos) },
        { rotulo: 'Vencimento', valor: diaBr(despesa.dataVencimento) || '—' },
      ],
      rotulo: 'Por que recusar? (quem lançou vai ler)',
      placeholder: 'Ex.: boleto com o CNPJ de outra empresa; valor diferente da nota; serviço não prestado.',
      ajuda:
        'O que acontece: a conta sai da fila de aprovação e fica TRAVADA — não pode ser paga nem aprovada, nem pelo Admin. Quem lançou vê o seu nome e o motivo na linha, corrige o que for preciso e usa "Reenviar para aprovação". Se a conta não deve existir, cancele-a em vez de recusar.',
      confirmar: 'Recusar o pagamento',
    })
    // Leaves before decidirPagamento, so closing the question writes nothing. The comparison is
    // with null exactly, which keeps giving up apart from any text.
    if (motivo === null) return null
    await decidirPagamento(despesa, 'recusar', motivo)
    return `${nome}: recusado — fica travado até ser corrigido e reenviado.`
  }

  return <Botoes aprovar={aprovar} recusar={recusar} dica={situacao.motivo} />
}

export function AprovarCompra({ compra }: { compra: CompraADecidir & { id: string } }) {
  const { ator } = useAuth()
  const { politica, carregando } = usePolitica()
  // Called above the early return because React needs the same hooks in the same order on every
  // render.
  const naMinhaCaixa = useOQueEuDecido().has(idNaCaixa('compra', compra.id))
  // Waits for the policy, since the verdict below is calculated from it.
  if (!ator || carregando || compra.estado !== 'aguardando-aprovacao') return null
  const veredito = decidirAprovacaoDaCompra({ ...comoAprovador(ator), compra, politica, hoje: hoje() })
  // The buttons appear if either source agrees: a favourable verdict or the order being in this
  // person's box. When both say no, the verdict's reason takes their place.
  if (!veredito.ok && !naMinhaCaixa) return <span className="text-xs text-slate-600">{veredito.motivo}</span>

  const aprovar = async () =>
    (await decidirCompra(compra, 'aprovar')).primeiroNivel
      ? '1º nível aprovado — falta o 2º nível (outra pessoa) para o pedido seguir.'
      : 'Pedido aprovado.'

  async function recusar() {
    const motivo = await pedirTexto({
      ...RECUSA,
      titulo: 'Recusar este pedido de compra?',
      rotulo: 'Por que recusar? (quem pediu vai ler)',
      confirmar: 'Recusar o pedido',
    })
    // As with payments, null ends the action before anything is written, and the order keeps
    // waiting for approval.
    if (motivo === null) return null
    await decidirCompra(compra, 'recusar', motivo)
    return 'Pedido recusado.'
  }

  return <Botoes aprovar={aprovar} recusar={recusar} />
}
