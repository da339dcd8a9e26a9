import { pluralizar } from '@/data/texto/basico'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { usePresencaDosTurnos } from './usePresencaDosTurnos'

export function CartaoTurnosSemFonte() {
  const { modo, estilo } = usePainel()
  const { turnos, estado } = usePresencaDosTurnos('sem-fonte')
  if (estado.erro || estado.carregando) return <CartaoSemLeitura titulo="Turnos sem como confirmar" leitura={estado} />
  const quantos = turnos.length
  if (!quantos) return null
  if (modo === 'tv')
    return (
      <CartaoDeIndicador
        valor={quantos}
        rotulo={quantos === 1 ? 'turno sem como confirmar' : 'turnos sem como confirmar'}
        apoio="nem relógio com sinal nem ronda no posto — não é falta"
        estilo={estilo}
      />
    )
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(quantos, 'turno', 'turnos')} sem como confirmar presença`}
      atalho={{ para: '/app/postos', texto: 'ver os postos sem fonte' }}
    >
      <LinhaDoCartao>
        O posto não tem ronda de baseamento, nem relógio de ponto com sinal.
        <TextoApagado> O sistema não sabe — e prefere dizer isso a acusar falta.</TextoApagado>
      </LinhaDoCartao>
    </MolduraDoCartao>
  )
}
