import { useMemo } from 'react'
import { type DespesaDaEmpresa, registrosSemEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa, FaturaDaEmpresa } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useEmpresa } from '@/sessao/empresa'

interface Props {
  faturas: readonly FaturaDaEmpresa[]
  contratos: readonly ContratoDaEmpresa[]
  despesas?: readonly DespesaDaEmpresa[]
}

const NENHUMA: never[] = []

/** O que não tem empresa entra nos números de todas: quem escolheu uma precisa saber. */
export function AvisoSemEmpresa({ faturas, contratos, despesas = NENHUMA }: Props) {
  const { empresaSelecionada } = useEmpresa()
  const soltos = useMemo(() => registrosSemEmpresa({ faturas, despesas, contratos }), [faturas, despesas, contratos])
  if (!empresaSelecionada || !soltos.total) return null
  const [quantasDespesas, quantasFaturas] = [soltos.despesas.length, soltos.total - soltos.despesas.length]
  const quais = [
    quantasFaturas && `${quantasFaturas} fatura(s) (${formatarCentavos(soltos.faturasCentavos)})`,
    quantasDespesas && `${quantasDespesas} conta(s) a pagar (${formatarCentavos(soltos.despesasCentavos)})`,
  ]
  return (
    <Aviso>
      <b>{quais.filter(Boolean).join(' e ')} sem empresa.</b> Entram nos números de qualquer empresa escolhida, até que
      se informe a empresa {soltos.faturasDeContrato.length > 0 && 'no contrato ou '}no lançamento.
    </Aviso>
  )
}
