/*
 * Renders a static help box saying that reconciling moves no money, with a native details element
 * that reveals the effect of each action without any React state.
 */
import { ChevronDown } from 'lucide-react'

/**
 * Each key is both the visible label and the React key, and the list follows the order written
 * here. Nothing links these sentences to the code of the actions, so a change in what an action
 * records has to be repeated here by hand.
 */
const EFEITOS = {
  Conciliar:
    'O título fica pago ou recebido na data do banco; o que veio a menos vira desconto registrado, e o que veio a mais, juros ou multa.',
  'Confirmar uma baixa':
    'O pagamento já estava lançado: ganha a ligação com a linha, e fica com a conta e os juros que o banco mostra.',
  'Vários títulos, ou uma parte':
    'O valor é repartido entre os títulos escolhidos; o que não foi coberto continua em aberto, sem desconto.',
  'Criar despesa ou recebimento': 'O lançamento nasce já pago, na data do banco, e ligado à sua linha.',
  Transferência:
    'O dinheiro muda de conta sem virar receita nem despesa; entre empresas do grupo, fica registrado como empréstimo.',
  Ignorar: 'Nenhum dinheiro é lançado; o motivo fica gravado e dá para desfazer.',
  Desfazer: 'O que a linha baixou volta a ficar em aberto; o que ela criou é cancelado, nunca apagado.',
}

/**
 * The contents class on each pair's div lets dt and dd take part in the dl grid directly; without
 * it a pair would occupy a single cell.
 */
export const AjudaDoDinheiro = () => (
  <div className="rounded-lg border border-slate-200 bg-slate-50 px-3 py-2.5 text-sm text-slate-700">
    <p>Conciliar não movimenta a conta: só diz ao sistema o que foi cada linha que o banco já pagou ou recebeu.</p>
    <details className="group">
      <summary className="alvo flex w-fit cursor-pointer list-none items-center gap-1 font-medium text-marca-700">
        O que cada ação faz com o dinheiro
        <ChevronDown aria-hidden size={16} className="group-open:rotate-180" />
      </summary>
      <dl className="grid gap-x-4 sm:grid-cols-[auto_1fr] sm:gap-y-1.5">
        {Object.entries(EFEITOS).map(([acao, efeito]) => (
          <div key={acao} className="contents">
            <dt className="font-medium text-slate-900 max-sm:mt-2">{acao}</dt>
            <dd>{efeito}</dd>
          </div>
        ))}
      </dl>
    </details>
  </div>
)
