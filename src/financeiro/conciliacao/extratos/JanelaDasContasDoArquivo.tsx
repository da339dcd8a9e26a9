/*
 * Asks which account to work with when an imported file holds several. Each button hands its whole
 * ArquivoLido back through aoEscolher. The window has no closed state of its own: open is fixed,
 * so the caller mounts it while there is a choice to make.
 */
import { pluralizar } from '@/data/texto/basico'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import type { ArquivoLido } from './arquivoDoExtrato'
import { deAte } from './contaDoExtrato'

interface Props {
  extratos: readonly ArquivoLido[]
  aoEscolher: (extrato: ArquivoLido) => void
  aoFechar: () => void
}

/**
 * An account without a number in the file is listed as "Conta sem número", with its row count and
 * dates to tell it apart.
 */
export const JanelaDasContasDoArquivo = ({ extratos, aoEscolher, aoFechar }: Props) => (
  <Janela
    open
    aoFechar={aoFechar}
    title={`Este arquivo traz ${extratos.length} contas. Qual delas?`}
    footer={<BotaoCancelar />}
  >
    <div className="flex flex-col gap-2 text-sm text-slate-700">
      {extratos.map(lido => (
        <button
          key={lido.contaNoArquivo}
          type="button"
          onClick={() => aoEscolher(lido)}
          className="alvo rounded-lg border border-slate-200 px-3 py-2.5 text-left hover:border-marca-400 hover:bg-marca-50"
        >
          <span className="block font-medium text-slate-900">Conta {lido.contaNoArquivo || 'sem número'}</span>
          {pluralizar(lido.extrato.transacoes.length, 'lançamento', 'lançamentos')}, de {deAte(lido.extrato)}
        </button>
      ))}
      <p>Para conciliar as outras, importe o mesmo arquivo de novo.</p>
    </div>
  </Janela>
)
