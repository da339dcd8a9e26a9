/*
 * Shows who is on vacation today and who leaves soon. Vacations are read from a start date
 * onwards, kept only for the dashboard's people to whom tiraFerias applies, and split by
 * feriasAgoraESaindo into the two groups. Both become one list, those away first, which the card
 * shows a window at a time.
 */
import { onde } from '@nuvem/cliente/banco'
import { Palmtree } from 'lucide-react'
import { tiraFerias } from '@/afastamentos/ferias/quadroDeFerias'
import { feriasAgoraESaindo } from '@/cadastro/prazos/periodosDasFerias'
import { somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

/** As que começaram antes disto já acabaram. */
const FERIAS_MAIS_LONGAS = 45

export function CartaoFerias() {
  const { hoje, funcionarios, postos, leitura } = usePainel()
  // Filters by start and not by end: one that began 45 days ago is still read, one that began 46
  // days ago is not. A vacation longer than the constant would drop out before its end.
  const lidas = useColecaoConferida('ferias', onde('inicio', '>=', somarDias(hoje, -FERIAS_MAIS_LONGAS)))
  const estado = estadoDasLeituras(lidas, leituraDosCadastros({ postos, leitura }))
  // flatMap filters and takes the id in one pass. While the people are not there the set is empty,
  // and the loading check below keeps that from passing for nobody on vacation.
  const daqui = new Set(funcionarios?.flatMap(ficha => (tiraFerias(ficha, hoje) ? ficha.id : [])))
  const { agora, saindo } = feriasAgoraESaindo(
    lidas.data.filter(({ funcionarioId }) => daqui.has(funcionarioId)),
    hoje,
  )
  // The end is the last day off, so the return is the day after: ending on the 10th reads as back
  // on the 11th.
  const linhas = [
    ...agora.map(
      ferias => ({ ...ferias, tom: 'neutro', quando: `volta em ${diaBr(somarDias(ferias.fim, 1))}` }) as const,
    ),
    ...saindo.map(ferias => ({ ...ferias, tom: 'atencao', quando: `sai em ${diaBr(ferias.inicio)}` }) as const),
  ]
  const janela = useJanelaDaLista(linhas.length)
  if (estado.erro || estado.carregando)
    return (
      <CartaoSemLeitura
        titulo="Férias"
        icone={<Palmtree />}
        leitura={estado}
        motivo="não consegui ler as férias agora"
      />
    )
  // Reached only after a complete read, so an empty list here really means nobody away or leaving.
  if (!linhas.length) return null
  return (
    <MolduraDoCartao
      titulo={`Férias · ${agora.length} fora hoje · ${saindo.length} saindo`}
      icone={<Palmtree />}
      rodape="fora hoje e quem sai nos próximos 7 dias · férias canceladas não entram"
      atalho={{ para: '/app/funcionarios', texto: 'abrir os colaboradores' }}
    >
      {linhas.slice(janela.inicio, janela.fim).map(({ funcionarioId, inicio, nome, tom, quando }) => (
        <LinhaDoCartao key={`${funcionarioId} ${inicio}`} tom={tom}>
          <b>{nome}</b>
          <TextoApagado> · {quando}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
