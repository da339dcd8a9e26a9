/*
 * Charts the month's working-time exceptions by type, from the lists contarPendencias returns for
 * each person. Those lists are flattened and counted by type, and a window decides which of the
 * types are drawn at a time. The types in VIRAM_HORA_ERRADA get the 'ruim' tone and are named in
 * the footer.
 */
import { ClipboardList } from 'lucide-react'
import { useMemo } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { pluralizar } from '@/data/texto/basico'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { contarExcecoes, ROTULOS_DAS_EXCECOES, type TipoDeExcecao } from '@/ponto/frequencia/excecoes'
import { usePainel } from '../../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../../quadro/moldura/CartaoSemLeitura'
import { MaisDaLista } from '../../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../../quadro/moldura/useJanelaDaLista'
import { contarPendencias } from './contasDoMes'
import { useContaDoMes, useDadosDoMes } from './useContaDoMes'

/** As que a folha pagaria erradas. */
const VIRAM_HORA_ERRADA: readonly TipoDeExcecao[] = ['dia-aberto', 'interjornada']

export function CartaoPendenciasDeJornada() {
  const { apuraveis, hoje, estilo } = usePainel()
  const { dados, estado: daLeitura } = useDadosDoMes()
  const { contas, ...conta } = useContaDoMes(apuraveis, dados, contarPendencias)
  const tipos = useMemo(() => contarExcecoes((contas ?? []).flat()), [contas])
  // The window runs over types, not people. As a hook, it has to be called before the early
  // returns below.
  const janela = useJanelaDaLista(tipos.length)
  const estado = estadoDasLeituras(daLeitura, conta)
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo="Pendências de jornada" icone={<ClipboardList />} leitura={estado} />
  if (!tipos.length) return null
  // Sums all the types, including those outside the window: with 4, 2 and 1 the title says 7 even
  // if fewer bars are visible.
  const total = tipos.reduce((soma, { n }) => soma + n, 0)
  // Takes exactly two labels, in list order; a third type added to VIRAM_HORA_ERRADA would turn
  // red in the chart but be absent from the footer.
  const [diaAberto, interjornada] = VIRAM_HORA_ERRADA.map(tipo => ROTULOS_DAS_EXCECOES[tipo])
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(total, 'pendência de jornada', 'pendências de jornada')} no mês`}
      icone={<ClipboardList />}
      tom="atencao"
      rodape={`competência ${mesBr(hoje.slice(0, 7))}, do dia 1 até hoje · ${diaAberto} e ${interjornada} viram hora errada na folha se ninguém resolver`}
      atalho={{ para: '/app/ponto-auditoria', texto: 'abrir a fila de exceções' }}
    >
      <BarrasHorizontais
        estilo={estilo}
        linhas={tipos.slice(janela.inicio, janela.fim).map(({ tipo, rotulo, n }) => ({
          rotulo,
          valor: n,
          tom: VIRAM_HORA_ERRADA.includes(tipo) ? 'ruim' : 'atencao',
        }))}
      />
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
