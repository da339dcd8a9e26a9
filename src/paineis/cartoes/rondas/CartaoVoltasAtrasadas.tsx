/*
 * Warns about rounds that should have started and rounds left open. voltasFurando builds the list
 * from the rounds and executions in view, and the card words each situation, pages the lines and
 * picks title and tone by whether anything is already past saving. It renders nothing when the
 * list is empty.
 */
import { AlarmClock } from 'lucide-react'
import { formatarMinutosDoRastro } from '@/data/mapa/rastro'
import { pluralizar } from '@/data/texto/basico'
import { MARGEM_ENCERRAMENTO_MIN } from '@/rondas/programar/rondaProgramacao'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { useVoltasDoRecorte } from './useRondasDoRecorte'
import { type VoltaFurando, voltasFurando } from './voltasFurando'

/**
 * Keyed by the full set of situations, so a new one in VoltaFurando does not compile until it has
 * its phrase here.
 */
const O_QUE_HOUVE: Readonly<Record<VoltaFurando['situacao'], string>> = {
  passou: 'passou da hora',
  'na-hora': 'na hora e ninguém abriu',
  aberta: 'aberta sem fechar',
}

/**
 * The meaning of minutos depends on the situation. For "aberta" it counts from the moment the
 * round was opened; for the others it is relative to the programmed time, so -5 reads as starting
 * in 5 minutes and 5 as 5 minutes late.
 */
function haQuanto(situacao: VoltaFurando['situacao'], minutos: number): string {
  if (situacao === 'aberta') return `há ${formatarMinutosDoRastro(minutos)}, além da duração prevista`
  // A volta já se pode abrir um pouco antes da hora.
  return minutos < 0 ? `começa em ${formatarMinutosDoRastro(-minutos)}` : formatarMinutosDoRastro(minutos)
}

export function CartaoVoltasAtrasadas() {
  const { agora } = usePainel()
  const { voltas, leitura, motivo } = useVoltasDoRecorte()
  const lista = voltas ? voltasFurando(voltas.rondas, voltas.execucoes, agora) : []
  const janela = useJanelaDaLista(lista.length)
  if (!voltas)
    return <CartaoSemLeitura titulo="Voltas atrasadas" icone={<AlarmClock />} leitura={leitura} motivo={motivo} />
  if (!lista.length) return null
  // "na-hora" is left out since it can still be saved. Two "passou" and one "na-hora" give a title
  // of 2 and a "ruim" tone; with only "na-hora" lines the title counts the whole list and the tone
  // drops to "atencao".
  const furando = lista.filter(({ situacao }) => situacao !== 'na-hora').length
  return (
    <MolduraDoCartao
      titulo={
        furando
          ? `${pluralizar(furando, 'volta furando', 'voltas furando')} agora`
          : `${pluralizar(lista.length, 'volta na hora', 'voltas na hora')} de começar`
      }
      icone={<AlarmClock />}
      tom={furando ? 'ruim' : 'atencao'}
      rodape={`"na hora" ainda dá para salvar; "passou" já venceu a tolerância de início · volta aberta vira pendência ${MARGEM_ENCERRAMENTO_MIN} min depois da duração prevista`}
      atalho={{ para: '/app/rondas', texto: 'ver as rondas e chamar no rádio' }}
    >
      {lista.slice(janela.inicio, janela.fim).map(({ chave, nome, hora, situacao, minutos }) => (
        <LinhaDoCartao key={chave} tom={situacao === 'na-hora' ? 'atencao' : 'ruim'}>
          <b>{nome}</b>
          {hora && <TextoApagado> · {hora}</TextoApagado>} — {O_QUE_HOUVE[situacao]}
          <TextoApagado> ({haQuanto(situacao, minutos)})</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
