/*
 * Shows what is still to be invoiced for the previous month, contract by contract. Contracts,
 * closures, invoices, measurements and billing settings are read first and joined into one reading
 * state; the recurring billing planner then says which invoices would be created and for how much.
 * The card appears only when that plan has something to create, so an incomplete reading must
 * never reach the list: a missing invoice would look like a contract not yet billed.
 */
import { onde } from '@nuvem/cliente/banco'
import { FilePlus2 } from 'lucide-react'
import { useMemo } from 'react'
import { mesAnterior } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { contratoNoMes } from '@/faturamento/contratos/contratoNoMes'
import { contratosAteOEncerramento } from '@/faturamento/contratos/contratoSituacao'
import { planejarFaturamentoRecorrente } from '@/faturamento/contratos/faturamentoRecorrente'
import { contratosCobradosAqui } from '@/faturamento/emitir/inicioDoFaturamento'
import { useControlesDoFaturamento } from '@/faturamento/fechamento/useControlesDoFaturamento'
import type { Medicao } from '@/faturamento/medir/tipos'
import { useTitulosDoPeriodo } from '@/financeiro/periodo/useTitulosDoPeriodo'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

const TITULO = 'A faturar'

export function CartaoAFaturar() {
  const painel = usePainel()
  const { hoje, contratos, clientes, empresaDoRecorte } = painel
  // On 2026-03-10 the slice gives 2026-03, and the month worked on is 2026-02.
  const competencia = mesAnterior(hoje.slice(0, 7))
  const titulos = useTitulosDoPeriodo({ de: competencia, ate: competencia, soFaturas: true })
  const medicoes = useColecaoConferida<Medicao>('medicoes', onde('competencia', '==', competencia))
  const encerramentos = useColecaoConferida('contratos_encerramentos')
  // The rest of the result goes into the joined reading state below, so the plan also waits for
  // the settings it depends on.
  const { cfgFat, ...controle } = useControlesDoFaturamento({ pedidos: false })
  const estado = estadoDasLeituras(titulos, medicoes, encerramentos, controle, leituraDosCadastros(painel))
  // Runs even while the readings are still arriving, since hooks cannot sit after a return; what
  // it gives then is not shown, because the reading state is tested before the list is drawn.
  const { criar, totalCentavos } = useMemo(() => {
    // The company is taken from the contract as it stood in the billed month, not as it is today:
    // a contract that has changed company since then is filtered by the one it had in that month.
    const daEmpresa = contratosCobradosAqui(contratos ?? [], competencia, cfgFat).filter(contrato =>
      passaNaEmpresa(contratoNoMes(contrato, competencia).empresaId, empresaDoRecorte),
    )
    return planejarFaturamentoRecorrente({
      contratos: contratosAteOEncerramento(daEmpresa, encerramentos.data),
      faturas: titulos.faturas,
      medicoes: medicoes.data,
      competencia,
      hoje,
    })
  }, [contratos, cfgFat, encerramentos.data, titulos.faturas, medicoes.data, competencia, hoje, empresaDoRecorte])
  // The window only limits the rows on view. The title and the footer keep using the whole plan,
  // so the amount does not change with the page.
  const janela = useJanelaDaLista(criar.length)
  if (estado.erro || estado.carregando)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<FilePlus2 />}
        leitura={estado}
        motivo="não consegui ler contratos, medições ou faturas agora"
      />
    )
  if (!criar.length) return null
  // The name comes from the client record; when that is missing or has no name, the row falls back
  // to the description in the plan.
  const clienteDe = mapaPorId(clientes ?? [])
  const mes = mesBr(competencia)
  return (
    <MolduraDoCartao
      titulo={`A faturar de ${mes}: ${formatarCentavos(totalCentavos)}`}
      icone={<FilePlus2 />}
      tom="atencao"
      rodape={`${pluralizar(criar.length, 'contrato', 'contratos')} ainda sem fatura da competência ${mes} · o mesmo plano da rotina de faturamento`}
      atalho={{ para: '/app/faturas', texto: 'abrir o faturamento' }}
    >
      {criar.slice(janela.inicio, janela.fim).map(({ id, clienteId, descricao, valorCentavos, dataVencimento }) => (
        <LinhaDoCartao key={id} tom="atencao">
          <b>{clienteDe.get(clienteId)?.nome || descricao}</b>
          <TextoApagado> — </TextoApagado>
          <b>{formatarCentavos(valorCentavos)}</b>
          <TextoApagado> · vence {diaBr(dataVencimento)}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
