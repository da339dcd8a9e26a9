import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { JanelaDeAcao } from '@/faturamento/receber/JanelaDeAcao'
import { useParametrosDoCaixa } from '../caixa/useCaixa'
import { baixarExtrato } from './baixarExtrato'
import type { ContaFinanceira } from './tipos'

export function JanelaDoExtrato({ conta, aoFechar }: { conta: ContaFinanceira; aoFechar: () => void }) {
  const [periodo, setPeriodo] = usePeriodoRapido()
  const params = useParametrosDoCaixa()

  async function baixar() {
    if (!periodoValido(periodo)) throw new Error('Escolha o período.')
    return `Extrato de ${conta.apelido} baixado — ${await baixarExtrato(conta, periodo, params)}`
  }

  return (
    <JanelaDeAcao
      size="lg"
      title={`Extrato de ${conta.apelido}`}
      subtitulo="O que o sistema registrou nesta conta, em planilha."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Baixar', oQueSeFazia: 'o extrato', fazer: baixar }}
    >
      <PeriodoRapido valor={periodo} onChange={setPeriodo} />
    </JanelaDeAcao>
  )
}
