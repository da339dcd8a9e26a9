/*
 * Lists today's punches made outside the fence, latest first, with who, when and how far from the
 * post. useBatidasDoDia supplies the punches and people, bateuForaDaCerca picks the rows, and the
 * list window pages them.
 */
import { MapPinOff } from 'lucide-react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { pluralizar } from '@/data/texto/basico'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { bateuForaDaCerca } from '../../quadro/regras/entradasDoDia'
import { useBatidasDoDia } from './useBatidasDoDia'

export function CartaoForaDaCerca() {
  const { batidas, pessoas, estado } = useBatidasDoDia()
  // filter yields a new array, so sorting it leaves the order of batidas alone. The comparison on
  // data is descending, which puts later punches first.
  const fora = batidas.filter(bateuForaDaCerca).sort((a, b) => (a.data < b.data ? 1 : -1))
  const janela = useJanelaDaLista(fora.length)
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo="Batidas fora da cerca" icone={<MapPinOff />} leitura={estado} />
  // Comes after the reading check, because an empty list during loading would not prove that
  // nobody was outside.
  if (!fora.length) return null
  // The name stored on the punch wins, then the one from the people map, then a fallback text.
  // Distance is tested by type so that 0 still prints as 0 m; 37.6 prints as 38 m.
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(fora.length, 'batida', 'batidas')} fora da cerca hoje`}
      icone={<MapPinOff />}
      tom="atencao"
      rodape="o selo é gravado na própria batida, no instante dela · fora do raio registra e marca, nunca recusa"
      atalho={{ para: '/app/ponto-auditoria', texto: 'abrir a auditoria do ponto' }}
    >
      {fora.slice(janela.inicio, janela.fim).map(({ id, funcionarioId, funcionarioNome, tipo, data, distanciaM }) => (
        <LinhaDoCartao key={id} tom="atencao">
          <b>
            {funcionarioNome ||
              pessoas.get(funcionarioId)?.nome ||
              seNaoVeio('funcionarios_quadro', 'colaborador removido')}
          </b>
          <TextoApagado>
            {' '}
            · {tipo || 'batida'} às {horaDoInstante(data)}
          </TextoApagado>
          {typeof distanciaM === 'number' && (
            <>
              {' '}
              — <b>{Math.round(distanciaM)} m</b> do posto
            </>
          )}
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
