/*
 * Sums up one month of a provider's work and exports it as a printable statement. The parent owns
 * the month and computes the extract, so changing the month here goes up through `mudarMes` and
 * comes back as new props. The right to see values is checked here and passed on to the export, so
 * screen and paper follow the same rule.
 */
import { FileDown } from 'lucide-react'
import type { Prestador } from '@/cadastro/prestador'
import type { EstadoDaLeitura } from '@/data/leituras/estado'
import { useToast } from '@/data/ui/avisos/toasts'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import type { extratoDoMesDoPrestador } from '../noite/contasDoPrestador'
import { useMarcaDosEventos } from '../noite/useMarcaDosEventos'
import { abrirDemonstrativo, SO_ALGUMAS_CASAS } from './papelDoDemonstrativo'

/**
 * `extrato` can be trusted only as far as `leitura` allows: during loading or after an error it
 * may rest on partial data, so the totals are hidden and the export is disabled.
 */
interface Props {
  prestador: Prestador
  extrato: ReturnType<typeof extratoDoMesDoPrestador>
  leitura: EstadoDaLeitura
  mes: string
  mudarMes: (mes: string) => void
}

export function DemonstrativoDoMes({ prestador, extrato, leitura, mes, mudarMes }: Props) {
  const { ator } = useAuth()
  // An empty list of houses means no restriction. A user limited to some houses gets a notice on
  // screen, and the flag also goes to the export, because the month may then be incomplete.
  const soAlgumasCasas = !!ator && limitesDe(ator).casas.length > 0
  const veValores = usePodeVerValores()
  // The export waits for the brand as well, since it is handed to the document.
  const { marca, carregando: lendoAMarca } = useMarcaDosEventos()
  const notify = useToast()
  return (
    <BlocoDaJanela titulo="📄 Demonstrativo mensal de diárias">
      <p className="text-slate-600">
        O mês inteiro dia a dia: quando trabalhou, quando faltou, horários e valores — pronto para imprimir ou salvar em
        PDF.
      </p>
      {soAlgumasCasas && <p className="mt-1 text-amber-800">{SO_ALGUMAS_CASAS}</p>}
      <div className="mt-2 flex flex-wrap items-center gap-3" data-sem-aviso>
        <CampoMes setas valor={mes} aoMudar={mudarMes} />
        {!leitura.carregando && !leitura.erro && (
          <p className="tabular-nums">
            {extrato.trabalhadas} diária(s)
            {extrato.faltas > 0 && <span className="text-red-700"> · {extrato.faltas} falta(s)</span>}
            {veValores && extrato.trabalhadas > 0 && ` · ${dinheiro(extrato.totalCentavos)}`}
            {extrato.taxaMes !== null && ` · ${Math.round(extrato.taxaMes)}% presença`}
          </p>
        )}
        <Botao
          variante="secundario"
          icone={<FileDown aria-hidden size={16} />}
          disabled={leitura.carregando || !!leitura.erro || lendoAMarca}
          onClick={() => {
            // A non-empty return is the reason the statement could not be opened, and is shown as
            // an error; otherwise nothing more is said.
            const problema = abrirDemonstrativo({ prestador, extrato, veValores, soAlgumasCasas, marca })
            if (problema) notify(problema, 'error')
          }}
        >
          Exportar PDF do mês
        </Botao>
      </div>
    </BlocoDaJanela>
  )
}
