import { PackageX } from 'lucide-react'
import { useMemo } from 'react'
import { textoDaFalta } from '@/almoxarifado/conferir/patrimonioFaltas'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { estadoDasLeituras } from '@/financeiro/periodo/leituras'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { faltasDosPostos } from './faltasDosPostos'
import { ABRIR_O_PATRIMONIO, useBensDoRecorte } from './useBensDoRecorte'

const TITULO = 'Faltas de equipamento'

export function CartaoFaltasDeEquipamento() {
  const { hoje } = usePainel()
  const { bens, leitura: dosBens } = useBensDoRecorte()
  const promessas = useColecaoConferida('ativos_faltas')
  const leitura = estadoDasLeituras(dosBens, promessas)
  const faltas = useMemo(
    () => faltasDosPostos(bens?.porPosto ?? [], promessas.data, hoje),
    [bens, promessas.data, hoje],
  )
  const janela = useJanelaDaLista(faltas.fila.length)
  if (!bens || leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<PackageX />} leitura={leitura} />
  const { fila, vencidos, justificados, semJustificativa, orfas, orfasVencidas } = faltas
  const semFicha = bens.porPosto.length ? bens.semFicha : 0
  if (!fila.length && !orfas && !semFicha) return null
  const semExplicacao = vencidos + semJustificativa
  return (
    <MolduraDoCartao
      titulo={semExplicacao ? `${semExplicacao} bem(ns) faltando sem explicação válida` : TITULO}
      icone={<PackageX />}
      tom={semExplicacao ? 'ruim' : 'atencao'}
      rodape={`${semJustificativa} sem justificativa · ${vencidos} com prazo vencido · ${justificados} prometido(s) e no prazo · justificar explica a falta — não abate o número da auditoria`}
      atalho={ABRIR_O_PATRIMONIO}
    >
      {fila.slice(janela.inicio, janela.fim).map(({ posto, linha }) => (
        <LinhaDoCartao
          key={`${posto.id} ${linha.categoria}`}
          tom={linha.vencidos + linha.semJustificativa ? 'ruim' : 'atencao'}
        >
          <b>{posto.nome}</b>
          <TextoApagado> · {linha.categoria}</TextoApagado> — {textoDaFalta(linha, hoje)}
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
      {orfas > 0 && (
        <LinhaDoCartao tom="atencao">
          {orfas} promessa(s) sem linha na cobertura
          {orfasVencidas > 0 && <b> — {orfasVencidas} já vencida(s)</b>}
          <TextoApagado>
            {' '}
            · o tipo saiu do previsto do posto ou foi renomeado, e elas continuam sendo cobradas sem aparecer para
            ninguém resolver
          </TextoApagado>
        </LinhaDoCartao>
      )}
      {semFicha > 0 && (
        <MotivoDoCartao>
          {semFicha} bem(ns) ainda sem ficha montada pelo servidor — enquanto isso eles não respondem a posto nenhum,
          então podem estar cobrindo (ou não) uma destas faltas.
        </MotivoDoCartao>
      )}
    </MolduraDoCartao>
  )
}
