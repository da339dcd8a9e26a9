import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { turnoPorAssumir } from '../baseamento/pontoBase'
import { ehPontoBase } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../tipos'

interface Props {
  ronda: Ronda
  execucao: ExecucaoRonda
  agora: number
  aoDizer: () => void
}

/** No telefone que fica no posto, a ronda continua no nome de quem a começou até alguém dizer quem o rendeu. */
export function QuemEstaNoPosto({ ronda, execucao, agora, aoDizer }: Props) {
  const aberta = ehPontoBase(ronda) && execucao.status === 'em_andamento'
  const turno = aberta && turnoPorAssumir(ronda, execucao.iniciadaEm, agora)
  if (!turno) return null
  return (
    <Aviso
      papel="alert"
      acoes={
        <Botao className="min-h-12" onClick={aoDizer}>
          Dizer quem está
        </Botao>
      }
    >
      Turno das {turno}: quem está no posto agora?
    </Aviso>
  )
}
