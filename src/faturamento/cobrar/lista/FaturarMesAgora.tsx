/*
 * Offers a button to create last month's invoices when the local plan still finds contracts
 * without one. The plan is computed in the browser from contracts, invoices, measurements,
 * closures and billing settings, and it decides only whether the notice shows and what it says.
 * The click sends an empty object to the server function, so the server does not receive the plan.
 * The count announced before the click and the count reported after it therefore come from two
 * separate calculations.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import { mesAnterior } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { contratosAteOEncerramento } from '../../contratos/contratoSituacao'
import { planejarFaturamentoRecorrente } from '../../contratos/faturamentoRecorrente'
import { contratosCobradosAqui } from '../../emitir/inicioDoFaturamento'
import { useControlesDoFaturamento } from '../../fechamento/useControlesDoFaturamento'
import type { Contrato, Fatura } from '../../tipos'
import { useCadastrosDaCobranca } from '../useCadastrosDaCobranca'

/**
 * The server module appears only inside a type, which is erased at build time, so its code is not
 * pulled into the browser. At run time the string alone names the function.
 */
const faturarContratosAgora =
  noServidor<typeof import('../../contratos/servidor/faturarContratosAgora.funcao')>('faturarContratosAgora')

/**
 * An error with an empty message gets the general sentence, so the user never reads a colon with
 * nothing after it.
 */
const frase = (erro: unknown) => {
  const { message } = erro as Error
  return message ? `Não consegui faturar: ${message}` : 'Não consegui faturar o mês.'
}

/** Só aparece quando a rotina do dia 1º ainda teria o que criar. */
export function FaturarMesAgora({
  contratos,
  faturas,
}: {
  contratos: readonly Contrato[]
  faturas: readonly Fatura[]
}) {
  const { gravar, gravando } = useGravacao({ frase })
  const { clientes, hoje, ...cadastros } = useCadastrosDaCobranca()
  // The first seven characters of the day are its month: on 2025-03-10 the slice is 2025-03, and
  // the month to bill is 2025-02.
  const competencia = mesAnterior(hoje.slice(0, 7))
  const medicoes = useCollection('medicoes', onde('competencia', '==', competencia))
  const encerramentos = useCollection('contratos_encerramentos')
  const { cfgFat, ...controle } = useControlesDoFaturamento({ pedidos: false })
  const { criar, totalCentavos } = useMemo(() => {
    return planejarFaturamentoRecorrente({
      contratos: contratosAteOEncerramento(contratosCobradosAqui(contratos, competencia, cfgFat), encerramentos.data),
      faturas,
      medicoes: medicoes.data,
      clientes,
      competencia,
      hoje,
    })
  }, [contratos, cfgFat, encerramentos.data, faturas, medicoes.data, clientes, competencia, hoje])
  // The plan is computed even while collections are still loading, and missing measurements or
  // closures could make it wrong. The notice stays hidden until nothing is left to read. This
  // return must stay below the hooks, which React needs to run in the same order on every render.
  if (!criar.length || oQueFaltaLer(estadoDasLeituras(medicoes, encerramentos, cadastros, controle))) return null

  // Errors are left to reach gravar, which was set up with frase. The number in the sentence is
  // the one the server returned, not criar.length.
  async function faturarMesAgora() {
    const { criadas } = await faturarContratosAgora({})
    return `${criadas} fatura(s) prevista(s) criada(s) para ${mesBr(competencia)}.`
  }

  return (
    <Aviso
      gravidade="info"
      acoes={
        <Botao variante="secundario" disabled={gravando} onClick={() => gravar(faturarMesAgora)}>
          {gravando ? 'Faturando…' : 'Faturar o mês agora'}
        </Botao>
      }
    >
      {criar.length} contrato(s) ainda sem a fatura de {mesBr(competencia)} ({formatarCentavos(totalCentavos)}).
    </Aviso>
  )
}
