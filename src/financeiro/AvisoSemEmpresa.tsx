/*
 * Warns whoever has picked a company that some invoices and bills have none, and so count in the
 * figures of whichever company is picked. The records pass through `seInforma`, then
 * `registrosSemEmpresa` gathers the loose ones, and that same result feeds both the notice and the
 * window where they are settled.
 */
import { useMemo, useState } from 'react'
import { registrosSemEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { type Despesa, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Fatura } from '@/faturamento/tipos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { lancaDespesas } from './direitos'
import { JanelaDosSemEmpresa } from './entreEmpresas/JanelaDosSemEmpresa'

interface Props {
  faturas: readonly Fatura[]
  contratos: readonly ContratoDaEmpresa[]
  /** Como estão guardadas: sem rateios abertos nem estimativas. */
  despesas?: readonly Despesa[]
}

/**
 * One shared array, because a `[]` written in the default would be new on each render and make
 * `useMemo` run again.
 */
const NENHUMA: never[] = []

/** O dinheiro dos eventos diz a empresa nos registros deles. */
const seInforma = ({ origem }: Fatura | Despesa) => origem !== ORIGEM_DOS_EVENTOS

/** O que não tem empresa entra nos números de todas: quem escolheu uma precisa saber. */
export function AvisoSemEmpresa({ faturas, contratos, despesas = NENHUMA }: Props) {
  const { ator } = useAuth()
  const { empresaSelecionada } = useEmpresa()
  const [aberta, setAberta] = useState(false)
  const soltos = useMemo(
    () =>
      registrosSemEmpresa({
        faturas: faturas.filter(seInforma),
        despesas: despesas.filter(seInforma),
        contratos,
      }),
    [faturas, despesas, contratos],
  )
  const quantasDespesas = soltos.despesas.length
  const quantasFaturas = soltos.total - soltos.despesas.length
  // A count of zero leaves a 0 here, which `filter(Boolean)` drops before the join, so the
  // sentence names only what exists.
  const quais = [
    quantasFaturas && `${quantasFaturas} fatura(s) (${formatarCentavos(soltos.faturasCentavos)})`,
    quantasDespesas && `${quantasDespesas} conta(s) a pagar (${formatarCentavos(soltos.despesasCentavos)})`,
  ]
  // Who may not enter expenses still gets the notice, but without the button.
  const resolver = ator && lancaDespesas(ator) && (
    <Botao variante="escritorio" onClick={() => setAberta(true)}>
      Ver e informar
    </Botao>
  )
  // The window sits outside the condition of the notice, so settling the last loose record does
  // not close it under the user.
  return (
    <>
      {empresaSelecionada && soltos.total > 0 && (
        <Aviso acoes={resolver}>
          <b>{quais.filter(Boolean).join(' e ')} sem empresa.</b> Entram nos números de qualquer empresa escolhida, até
          que se informe a empresa {soltos.faturasDeContrato.length > 0 && 'no contrato ou '}no lançamento.
        </Aviso>
      )}
      {aberta && <JanelaDosSemEmpresa soltos={soltos} aoFechar={() => setAberta(false)} />}
    </>
  )
}
