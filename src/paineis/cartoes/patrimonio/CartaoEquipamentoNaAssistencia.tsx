/*
 * Shows equipment held at repair shops that needs chasing: orders past their deadline, orders
 * without one, and items with no order at all. Orders and assets are first cut to the company of
 * the panel, then summarised, and finally split into two lists, the orders to chase and the
 * general notices. An order carries no post of its own in this cut, so it is placed through its
 * asset, and both collections must be read before the numbers mean anything.
 */
import { Wrench } from 'lucide-react'
import { useMemo } from 'react'
import {
  alertaDaAssistencia,
  desempenhoPorAssistencia,
  fraseDaOs,
  resumoDasOs,
  situacaoDoPrazoDaOs,
} from '@/almoxarifado/consertar/ordens'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { DuasListas } from '../../quadro/moldura/DuasListas'
import { LinhaDoCartao, SoDePerto, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

const NUMEROS_QUE_CABEM = 3

export function CartaoEquipamentoNaAssistencia() {
  const painel = usePainel()
  const { hoje, postoNaEmpresa } = painel
  const ordens = useColecaoConferida('patrimonio_os')
  const ativos = useColecaoConferida('ativos')
  const leitura = estadoDasLeituras(ordens, ativos, leituraDosCadastros(painel))
  const { assistencia, abertas, vencidas, semPrazo, semOs, orcadoAbertoCentavos } = useMemo(() => {
    const ativoDe = mapaPorId(ativos.data)
    // Without postoNaEmpresa nothing passes, and the check further down shows the no-reading card
    // instead of an empty result. An order whose asset was not found is judged with no post and no
    // client.
    const doRecorte = (ativo: (typeof ativos.data)[number] | undefined) =>
      !!postoNaEmpresa?.({ postoId: ativo?.postoBaseId, clienteId: ativo?.clienteId })
    const dasOrdens = ordens.data.filter(({ ativoId }) => doRecorte(ativoDe.get(ativoId)))
    // Only the first repair shop that raises an alert is kept, so at most one appears on the card.
    return {
      ...resumoDasOs(dasOrdens, ativos.data.filter(doRecorte), hoje),
      assistencia: desempenhoPorAssistencia(dasOrdens, hoje).find(uma => alertaDaAssistencia(uma)),
    }
  }, [ordens.data, ativos.data, postoNaEmpresa, hoje])
  // Spreading into a new array keeps the sort away from the memoised lists. Deadlines compare as
  // text, and '9999' stands in for a missing one: 2026-03-01 comes before 2026-03-09, and orders
  // without a deadline go last.
  const aCobrar = [...vencidas, ...semPrazo].sort(
    (a, b) => Number((a.prazo || '9999') > (b.prazo || '9999')) - Number((a.prazo || '9999') < (b.prazo || '9999')),
  )
  if (!postoNaEmpresa || leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo="Equipamento na assistência" icone={<Wrench />} leitura={leitura} />
  // An alert about a repair shop does not count here, so it cannot bring up the card by itself.
  const parados = aCobrar.length + semOs.length
  if (!parados) return null
  // With 5 items without an order, 3 asset numbers are written and an ellipsis marks the rest; the
  // bold count still says 5.
  const numeros = semOs.slice(0, NUMEROS_QUE_CABEM).map(({ patrimonio }) => patrimonio)
  // Conditions that fail leave false in the array, and the filter removes them so that the second
  // list counts only real lines.
  const avisos = [
    semOs.length > 0 && (
      <LinhaDoCartao key="sem-ordem" tom="atencao">
        <b>{semOs.length}</b> na assistência <b>sem ordem de serviço</b>
        <TextoApagado>
          {' '}
          · {numeros.join(', ')}
          {semOs.length > NUMEROS_QUE_CABEM && '…'}
          <SoDePerto> — ninguém registrou com quem está, para quando prometeram nem por quanto</SoDePerto>
        </TextoApagado>
      </LinhaDoCartao>
    ),
    assistencia && (
      <LinhaDoCartao key="assistencia" tom="atencao">
        <b>{assistencia.fornecedor}</b>
        <TextoApagado> · {alertaDaAssistencia(assistencia)}</TextoApagado>
      </LinhaDoCartao>
    ),
  ].filter(Boolean)
  return (
    <MolduraDoCartao
      titulo={
        vencidas.length
          ? `${vencidas.length} conserto(s) com prazo vencido`
          : `${parados} equipamento(s) parado(s) na assistência`
      }
      icone={<Wrench />}
      tom={vencidas.length ? 'ruim' : 'atencao'}
      rodape={[
        `${abertas.length} conserto(s) em aberto`,
        orcadoAbertoCentavos > 0 && `${formatarCentavos(orcadoAbertoCentavos)} orçados`,
        'o orçamento é promessa do fornecedor — o custo real entra no retorno do bem',
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: '/app/equipamentos?aba=assistencia', texto: 'abrir a fila da assistência' }}
    >
      <DuasListas
        primeira={aCobrar}
        daPrimeira={aVista =>
          aVista.map(ordem => (
            <LinhaDoCartao key={ordem.id} tom={situacaoDoPrazoDaOs(ordem, hoje) === 'vencido' ? 'ruim' : 'atencao'}>
              <b>{ordem.patrimonio}</b>
              {ordem.categoria && <TextoApagado> · {ordem.categoria}</TextoApagado>} — {fraseDaOs(ordem, hoje)}
            </LinhaDoCartao>
          ))
        }
        segunda={avisos}
        daSegunda={aVista => aVista}
      />
    </MolduraDoCartao>
  )
}
