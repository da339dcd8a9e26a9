/*
 * Lists shifts still open past their ceiling, with start time, elapsed time and the ceiling
 * itself. useTurnosAbertos provides both figures in minutes, so the card is left with the
 * comparison, the count and the wording. A shift not measured by its own schedule is still listed,
 * and the footer says how many of those there are.
 */
import { Hourglass } from 'lucide-react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { useTurnosAbertos } from './useTurnosAbertos'

export function CartaoTurnosAbertosDemais() {
  const { leitura } = usePainel()
  const abertos = useTurnosAbertos()
  // Strictly greater: with a ceiling of 600, a shift open for 600 minutes stays out and one of 601
  // goes in. The empty fallback lets the window hook run before the check for absent data.
  const demais = (abertos ?? []).filter(({ abertoMin, tetoMin }) => abertoMin > tetoMin)
  const janela = useJanelaDaLista(demais.length)
  if (!abertos) return <CartaoSemLeitura titulo="Turnos abertos demais" icone={<Hourglass />} leitura={leitura} />
  // Shifts are known at this point, so an empty list means none passed its ceiling and the card
  // can go.
  if (!demais.length) return null
  const semTipo = demais.filter(({ medidoPelaEscala }) => !medidoPelaEscala).length
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(demais.length, 'turno aberto', 'turnos abertos')} há tempo demais`}
      icone={<Hourglass />}
      tom="atencao"
      rodape={[
        'o teto é a jornada da escala + 2 h (CLT, art. 59)',
        semTipo > 0 && `${semTipo} sem tipo de jornada cadastrado, medido(s) pela mais longa (12x36 + 2 h)`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: '/app/ponto-auditoria', texto: 'conferir as batidas' }}
    >
      {demais.slice(janela.inicio, janela.fim).map(({ funcionarioId, nome, postoNome, inicio, abertoMin, tetoMin }) => (
        <LinhaDoCartao key={funcionarioId} tom="atencao">
          <b>{nome}</b>
          <TextoApagado> · {postoNome}</TextoApagado> — aberto há <b>{duracaoEmHoras(abertoMin)}</b>
          <TextoApagado>
            {' '}
            (entrou {horaDoInstante(inicio)} · teto {duracaoEmHoras(tetoMin)})
          </TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
