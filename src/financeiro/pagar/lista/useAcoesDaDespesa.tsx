/*
 * Builds the button group and menu for one expense, and holds the dialog they open. A caller
 * passes a function that gives the approval state, asks acoesDe for the controls of an expense,
 * and renders janela apart from them. A click stores a dialog component with its expense in shared
 * state, and closing clears that state, so one dialog at most is open at a time.
 */
import { type ComponentType, useState } from 'react'
import { type Despesa, jaSaiuDinheiro, nomeDaDespesa } from '@/data/lancamentos/despesa'
import { useToast } from '@/data/ui/avisos/toasts'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import type { SituacaoDaAprovacao } from '../../aprovar/aprovacaoPagamento'
import { AprovarPagamento } from '../../aprovar/BotoesDeAprovacao'
import { lancaDespesas } from '../../direitos'
import { JanelaDeExcluir } from '../../lixeira/JanelaDeExcluir'
import { reenviarParaAprovacao } from '../../remessa/reenviarParaAprovacao'
import { JanelaDaBaixa } from '../JanelaDaBaixa'
import { JanelaDeAdiar, JanelaDoEstorno, type PropsDaJanelaDaDespesa } from '../janelas'
import { FormularioDaDespesa } from '../lancar/FormularioDaDespesa'
import { aindaSePaga, textoDaEspera } from '../recusaDaBaixa'
import { useImpressaoDasDespesas } from '../useImpressaoDasDespesas'

type JanelaDaDespesa = ComponentType<PropsDaJanelaDaDespesa>

/** As janelas ficam fora da tabela: a linha pode sair do filtro com uma delas ainda aberta. */
export function useAcoesDaDespesa(situacaoDe: (despesa: Despesa) => SituacaoDaAprovacao) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { comprovante } = useImpressaoDasDespesas()
  // Component and expense are set together, so a dialog cannot show the wrong account. The
  // wrapping object matters: React would take a bare function component given to the setter for an
  // updater and call it.
  const [aberta, setAberta] = useState<{ Janela: JanelaDaDespesa; despesa: Despesa }>()
  const edita = !!ator && lancaDespesas(ator)
  // The permission to delete counts only on top of the right to launch expenses.
  const exclui = edita && atorPode(ator, 'excluir')

  function acoesDe(despesa: Despesa) {
    const aprovacao = situacaoDe(despesa)
    const abrir = (Janela: JanelaDaDespesa) => () => setAberta({ Janela, despesa })
    // Shared by the menu item and the button. Someone who cannot approve a queued payment gets the
    // reason as an error notice, and the dialog stays closed.
    const darBaixa = () =>
      aprovacao.naFila && !aprovacao.possoAprovar
        ? notificar(textoDaEspera(aprovacao), 'error')
        : abrir(JanelaDaBaixa)()
    const sePaga = aindaSePaga(despesa)
    const viva = despesa.status !== 'Cancelada'
    // A condition that fails leaves false in the array, which is filtered out before rendering.
    // The order here is the order in the menu.
    const itens: (AcaoDoMenu | false)[] = [
      { id: 'editar', rotulo: 'Abrir e editar', aoClicar: abrir(FormularioDaDespesa) },
      despesa.status === 'Pago' && {
        id: 'comprovante',
        rotulo: 'Imprimir o comprovante',
        aoClicar: () => comprovante(despesa),
      },
      sePaga && aprovacao.naFila && { id: 'pagar', rotulo: 'Dar baixa', aoClicar: darBaixa },
      sePaga && { id: 'adiar', rotulo: 'Adiar o pagamento', aoClicar: abrir(JanelaDeAdiar) },
      viva &&
        jaSaiuDinheiro(despesa) && { id: 'estornar', rotulo: 'Desfazer o pagamento', aoClicar: abrir(JanelaDoEstorno) },
      !!aprovacao.recusada && {
        id: 'reenviar',
        rotulo: 'Reenviar para aprovação',
        aoClicar: () => reenviarParaAprovacao(despesa, notificar),
      },
      viva && exclui && { id: 'excluir', rotulo: 'Excluir', perigo: true, aoClicar: abrir(JanelaDeExcluir) },
    ]
    // While the payment is queued, "Dar baixa" sits in the menu; otherwise it is a button of its
    // own, so it does not appear twice. The approval control is rendered even for those without
    // the right to edit.
    return (
      <div className="flex flex-wrap items-center justify-end gap-1.5 sm:flex-nowrap">
        <AprovarPagamento despesa={despesa} situacao={aprovacao} />
        {edita && sePaga && !aprovacao.naFila && (
          <Botao variante="escritorio" onClick={darBaixa}>
            Dar baixa
          </Botao>
        )}
        {edita && (
          <MenuDeAcoes
            variante="escritorio"
            rotuloAcessivel={`Mais ações de ${nomeDaDespesa(despesa)}`}
            itens={itens.filter(item => !!item)}
          />
        )}
      </div>
    )
  }

  return {
    acoesDe,
    // Opens the form for an expense directly, through the same state as the menu, so it replaces a
    // dialog already open.
    abrir: (despesa: Despesa) => setAberta({ Janela: FormularioDaDespesa, despesa }),
    janela: aberta && <aberta.Janela despesa={aberta.despesa} aoFechar={() => setAberta(undefined)} />,
  }
}
