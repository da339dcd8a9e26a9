/*
 * Shows a statement that has just been read and isn't in a saved session, in the same panel a
 * session uses. The titles to compare come from the dates of its rows and the company of the
 * chosen account. For a file, the user can change the account and store the statement; one
 * straight from the bank skips that block.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorDeConta } from '../../contas/SeletorDeConta'
import { useTitulos } from '../casar/useTitulos'
import { avisoDeOutraConta } from './contaDoExtrato'
import { PainelDoExtrato } from './PainelDoExtrato'
import type { Conciliacao } from './useConciliacao'
import type { ExtratoLido } from './useExtratoLido'
import { useUmaAcaoPorVez } from './useUmaAcaoPorVez'

/**
 * Fills the session fields of the panel's work object with empty values; being outside the
 * component, the arrays keep their identity between renders.
 */
const SEM_SESSAO = { sessao: null, lotes: [], linhas: [] }

interface Props {
  tela: Conciliacao
  lido: ExtratoLido
  guardando: boolean
  aoEscolherConta: (contaId: string) => void
  aoGuardar: () => void
  antesDeResolver: () => Promise<void>
}

export function ExtratoNaTela({
  tela: { ator, oferecidas: contas },
  lido,
  guardando,
  aoEscolherConta,
  aoGuardar,
  antesDeResolver,
}: Props) {
  const { extrato } = lido
  const conta = contas.find(({ id }) => id === lido.contaId)
  // Há bancos que trazem linhas de fora do período que declaram.
  const periodo = { de: extrato.transacoes[0]?.data, ate: extrato.transacoes.at(-1)?.data }
  // The first and last rows give the range, so the transactions must be in date order. An empty
  // statement leaves both ends undefined, and without a chosen account the company is undefined
  // too.
  const titulos = useTitulos(periodo, conta?.empresaId)
  const acao = useUmaAcaoPorVez()
  // While saving, the rows become read-only along with the account selector.
  const somenteLeitura = !ator || guardando
  const deOutraConta = lido.fonte === 'arquivo' && avisoDeOutraConta(extrato.conta, conta, contas)
  return (
    <PainelDoExtrato
      trabalho={{ ...SEM_SESSAO, ...acao, conta, contas, extrato, titulos, somenteLeitura, antesDeResolver }}
      titulo={lido.fonte === 'arquivo' ? lido.arquivo.name : `${conta?.apelido}, direto do banco`}
      origem="conferido agora com o que está baixado"
    >
      {lido.fonte === 'arquivo' && contas.length > 0 && (
        <div className="flex flex-wrap items-end gap-3">
          <div className="min-w-0 flex-1 basis-64 sm:max-w-md">
            <CampoForm label="Conta do extrato">
              <SeletorDeConta contas={contas} value={lido.contaId} disabled={guardando} aoMudar={aoEscolherConta} />
            </CampoForm>
          </div>
          <Botao disabled={!conta || guardando} onClick={aoGuardar}>
            Guardar e conciliar
          </Botao>
          <p className="w-full text-xs text-slate-600">
            {extrato.conta && `O arquivo diz ser da conta ${extrato.conta}. `}
            {lido.guardado
              ? 'Já está guardado no histórico: dá para parar e continuar depois.'
              : 'Guardado, ele entra no histórico, e dá para parar e continuar depois.'}
          </p>
          {deOutraConta && <Aviso className="w-full">{deOutraConta}</Aviso>}
        </div>
      )}
    </PainelDoExtrato>
  )
}
