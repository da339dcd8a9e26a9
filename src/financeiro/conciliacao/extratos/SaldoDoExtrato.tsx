/*
 * Shows the balance a bank statement carries and lets the user adopt it as the system's own. The
 * statement's value and date form one pair, which is compared with the chosen account's balance
 * or, when no accounts are registered, with the single cash balance in the configuration. A match
 * shows a badge; a mismatch shows a button, unless the work is read-only. The button writes to the
 * same place the comparison reads from, and the outcome reaches the user as a toast.
 */
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { RecusaDaConciliacao } from '../casar/recusa'
import { servicoDeConciliacao } from '../casar/servicoDeConciliacao'
import type { ExtratoEmTrabalho } from './trabalho'

export function SaldoDoExtrato({ trabalho }: { trabalho: ExtratoEmTrabalho }) {
  const { extrato, conta, contas, somenteLeitura, ocupado, executar } = trabalho
  const notificar = useToast()
  const { config, salvar } = useParametrosDP()
  // Compared with null because a balance of zero is still a balance to show. The return comes
  // after the hooks, which React needs called in the same order on each render.
  if (extrato.saldoCentavos === null) return null
  const doArquivo = extrato.saldoEm ?? extrato.ate
  // A date in the future is capped at today: a statement ending on the 30th and read on the 27th
  // is recorded as of the 27th. One with no date also gets today.
  const em = doArquivo && doArquivo < hoje() ? doArquivo : hoje()
  const saldo = { valorCentavos: extrato.saldoCentavos, em }
  // With accounts registered but none chosen this is undefined, so nothing counts as saved and the
  // button stays.
  const noSistema = contas.length ? conta?.saldo : config.saldoDeCaixa
  const gravado = noSistema?.valorCentavos === saldo.valorCentavos && noSistema.em === saldo.em

  async function gravarSaldoDoExtrato(): Promise<string> {
    if (conta) {
      await servicoDeConciliacao.gravarSaldo({
        contaId: conta.id,
        ...saldo,
        ofxAcctId: extrato.conta,
        ofxBankId: extrato.banco,
      })
      return `Saldo de ${conta.apelido} atualizado com o número do banco.`
    }
    // Stops before the general cash balance is written, since the comparison above ignores that
    // balance once accounts exist.
    if (contas.length) throw new RecusaDaConciliacao('Escolha em qual conta este extrato entra.')
    await salvar({ saldoDeCaixa: saldo })
    return 'O fluxo de caixa agora parte do saldo do banco.'
  }

  // Both outcomes are handled inside the task, so executar gets a promise that resolves even when
  // the save is refused. Only a RecusaDaConciliacao shows its own message; other errors get the
  // generic text.
  const gravar = () =>
    executar('saldo', () =>
      gravarSaldoDoExtrato().then(notificar, erro =>
        notificar(erro instanceof RecusaDaConciliacao ? erro.message : 'Não consegui gravar o saldo.', 'error'),
      ),
    )

  return (
    <p className="flex flex-wrap items-center gap-x-3 gap-y-2 text-sm text-slate-600">
      <span>
        Saldo no banco em {diaBr(saldo.em)}:{' '}
        <strong className="font-semibold whitespace-nowrap text-slate-900 tabular-nums">
          {formatarCentavos(saldo.valorCentavos)}
        </strong>
      </span>
      {gravado && <Selo tom="ok">É o saldo do sistema</Selo>}
      {!gravado && !somenteLeitura && (
        <Botao variante="escritorio" disabled={!!ocupado} onClick={gravar}>
          Usar este saldo
        </Botao>
      )}
    </p>
  )
}
