/*
 * Lists equipment gaps by post and puts the number without a valid explanation in the title.
 * Coverage lines from useBensDoRecorte and the promises in ativos_faltas meet in faltasDosPostos,
 * which returns the queue and the totals used here. Two lists share the card: the gaps, then up to
 * two notices, about orphan promises and about items that have no record yet. The card disappears
 * when both lists would be empty.
 */
import { PackageX } from 'lucide-react'
import { useMemo } from 'react'
import { textoDaFalta } from '@/almoxarifado/conferir/patrimonioFaltas'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { DuasListas } from '../../quadro/moldura/DuasListas'
import { LinhaDoCartao, MotivoDoCartao, SoDePerto, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { faltasDosPostos } from './faltasDosPostos'
import { ABRIR_O_PATRIMONIO, useBensDoRecorte } from './useBensDoRecorte'

const TITULO = 'Faltas de equipamento'

export function CartaoFaltasDeEquipamento() {
  const { hoje } = usePainel()
  const { bens, leitura: dosBens } = useBensDoRecorte()
  const promessas = useColecaoConferida('ativos_faltas')
  const leitura = estadoDasLeituras(dosBens, promessas)
  // Runs before the early return because hooks must be called in the same order on each render;
  // until the items arrive it works on an empty list of posts.
  const faltas = useMemo(
    () => faltasDosPostos(bens?.porPosto ?? [], promessas.data, hoje),
    [bens, promessas.data, hoje],
  )
  // The items can be ready while the promises are still loading or have failed, and gaps could not
  // be matched then, so both readings must have settled.
  if (!bens || leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<PackageX />} leitura={leitura} />
  const { fila, vencidos, justificados, semJustificativa, orfas, orfasVencidas } = faltas
  // Items without a record are ignored when the scope holds no active post; otherwise they would
  // keep the card on screen with no post to relate to.
  const semFicha = bens.porPosto.length ? bens.semFicha : 0
  if (!fila.length && !orfas && !semFicha) return null
  // An overdue promise counts as no explanation: 2 overdue plus 3 unjustified put 5 in the title
  // and set the ruim tone, while zero leaves the plain title.
  const semExplicacao = vencidos + semJustificativa
  const avisos = [
    orfas > 0 && (
      <LinhaDoCartao key="orfas" tom="atencao">
        {orfas} promessa(s) sem linha na cobertura
        {orfasVencidas > 0 && <b> — {orfasVencidas} já vencida(s)</b>}
        <SoDePerto>
          <TextoApagado>
            {' '}
            · o tipo saiu do previsto do posto ou foi renomeado, e elas continuam sendo cobradas sem aparecer para
            ninguém resolver
          </TextoApagado>
        </SoDePerto>
      </LinhaDoCartao>
    ),
    semFicha > 0 && (
      <MotivoDoCartao key="sem-ficha">
        {semFicha} bem(ns) ainda sem ficha montada pelo servidor
        <SoDePerto>
          {' '}
          — enquanto isso eles não respondem a posto nenhum, então podem estar cobrindo (ou não) uma destas faltas.
        </SoDePerto>
      </MotivoDoCartao>
    ),
  ].filter(Boolean)
  return (
    <MolduraDoCartao
      titulo={semExplicacao ? `${semExplicacao} bem(ns) faltando sem explicação válida` : TITULO}
      icone={<PackageX />}
      tom={semExplicacao ? 'ruim' : 'atencao'}
      rodape={`${semJustificativa} sem justificativa · ${vencidos} com prazo vencido · ${justificados} prometido(s) e no prazo · justificar explica a falta — não abate o número da auditoria`}
      atalho={ABRIR_O_PATRIMONIO}
    >
      <DuasListas
        primeira={fila}
        daPrimeira={aVista =>
          aVista.map(({ posto, linha }) => (
            <LinhaDoCartao
              key={`${posto.id} ${linha.categoria}`}
              tom={linha.vencidos + linha.semJustificativa ? 'ruim' : 'atencao'}
            >
              <b>{posto.nome}</b>
              <TextoApagado> · {linha.categoria}</TextoApagado> — {textoDaFalta(linha, hoje)}
            </LinhaDoCartao>
          ))
        }
        segunda={avisos}
        daSegunda={aVista => aVista}
      />
    </MolduraDoCartao>
  )
}
