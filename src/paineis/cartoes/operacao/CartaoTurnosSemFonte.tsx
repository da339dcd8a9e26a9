/*
 * Warns about today's shifts whose presence cannot be confirmed, and separates two causes: a post
 * with no source, and a person covering by daily rate. Both the TV indicator and the desk card use
 * that split to choose their sentences, and the desk card also uses it to choose its link. With no
 * such shift the card disappears.
 */
import { pluralizar } from '@/data/texto/basico'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { cobrePorDiaria } from '@/escalas/agenda/turno'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { usePresencaDosTurnos } from './usePresencaDosTurnos'

const DE_QUEM_COBRE = 'Quem cobre por diária não bate no relógio do posto: marque a presença na Agenda.'

export function CartaoTurnosSemFonte() {
  const { modo, estilo } = usePainel()
  const { turnos, estado } = usePresencaDosTurnos('sem-fonte')
  if (estado.erro || estado.carregando) return <CartaoSemLeitura titulo="Turnos sem como confirmar" leitura={estado} />
  const quantos = turnos.length
  if (!quantos) return null
  const porDiaria = turnos.filter(cobrePorDiaria).length
  // True when at least one shift is not a daily-rate one. With 3 shifts and 1 por diária it holds
  // and both explanations appear; with 3 of 3 only the Agenda one does, and the link goes to the
  // agenda instead of the posts.
  const faltaFonte = porDiaria < quantos
  const deQuemCobre = porDiaria > 0 && DE_QUEM_COBRE
  if (modo === 'tv')
    return (
      <CartaoDeIndicador
        valor={quantos}
        rotulo={quantos === 1 ? 'turno sem como confirmar' : 'turnos sem como confirmar'}
        apoio={[faltaFonte && 'nem relógio com sinal nem ronda no posto — não é falta', deQuemCobre]
          .filter(Boolean)
          .join(' · ')}
        estilo={estilo}
      />
    )
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(quantos, 'turno', 'turnos')} sem como confirmar presença`}
      atalho={
        faltaFonte
          ? { para: '/app/postos', texto: 'ver os postos sem fonte' }
          : { para: '/app/agenda-escala', texto: 'abrir a agenda do dia' }
      }
    >
      {deQuemCobre && <LinhaDoCartao>{deQuemCobre}</LinhaDoCartao>}
      <LinhaDoCartao>
        {faltaFonte && 'O posto não tem ronda de baseamento, nem relógio de ponto com sinal.'}
        <TextoApagado> O sistema não sabe — e prefere dizer isso a acusar falta.</TextoApagado>
      </LinhaDoCartao>
    </MolduraDoCartao>
  )
}
