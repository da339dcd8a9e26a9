import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo, useState } from 'react'
import { mesAnterior } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { contratoAteOEncerramento } from '../../contratos/contratoSituacao'
import { planejarFaturamentoRecorrente } from '../../contratos/faturamentoRecorrente'
import type { Contrato, Fatura } from '../../tipos'
import { useCadastrosDaCobranca } from '../useCadastrosDaCobranca'

const faturarContratosAgora =
  noServidor<typeof import('../../contratos/servidor/faturarContratosAgora.funcao')>('faturarContratosAgora')

/** Só aparece quando a rotina do dia 1º ainda teria o que criar. */
export function FaturarMesAgora({
  contratos,
  faturas,
}: {
  contratos: readonly Contrato[]
  faturas: readonly Fatura[]
}) {
  const notificar = useToast()
  const { clientes, hoje } = useCadastrosDaCobranca()
  const competencia = mesAnterior(hoje.slice(0, 7))
  const medicoes = useCollection('medicoes', onde('competencia', '==', competencia))
  const encerramentos = useCollection('contratos_encerramentos')
  const [faturando, setFaturando] = useState(false)
  const { criar, totalCentavos } = useMemo(() => {
    const doContrato = agruparPor(encerramentos.data, ({ contratoId }) => contratoId)
    const vigentes = contratos.map(contrato => contratoAteOEncerramento(contrato, doContrato.get(contrato.id) ?? []))
    return planejarFaturamentoRecorrente({
      contratos: vigentes,
      faturas,
      medicoes: medicoes.data,
      clientes,
      competencia,
      hoje,
    })
  }, [contratos, encerramentos.data, faturas, medicoes.data, clientes, competencia, hoje])
  if (!criar.length || medicoes.loading || encerramentos.loading) return null

  async function faturarMesAgora() {
    setFaturando(true)
    await faturarContratosAgora({}).then(
      ({ criadas }) => notificar(`${criadas} fatura(s) prevista(s) criada(s) para ${mesBr(competencia)}.`),
      (erro: Error) =>
        notificar(erro.message ? `Não consegui faturar: ${erro.message}` : 'Não consegui faturar o mês.', 'error'),
    )
    setFaturando(false)
  }

  return (
    <Aviso
      gravidade="info"
      acoes={
        <Botao variante="secundario" disabled={faturando} onClick={faturarMesAgora}>
          {faturando ? 'Faturando…' : 'Faturar o mês agora'}
        </Botao>
      }
    >
      {criar.length} contrato(s) ainda sem a fatura de {mesBr(competencia)} ({formatarCentavos(totalCentavos)}).
    </Aviso>
  )
}
