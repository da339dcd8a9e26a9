import { FileClock } from 'lucide-react'
import { type ExperienciaAVencer, experienciasAVencer } from '@/cadastro/prazos/experiencia'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { useFichasDoRecorte } from './useFichasDoRecorte'

const DIAS_A_FRENTE = 15
const FALTA_POUCO = 5

function quandoVence({ fimISO, diasRestantes }: ExperienciaAVencer): string {
  if (diasRestantes < 0) return `venceu em ${diaBr(fimISO)}`
  return diasRestantes ? `vence em ${diaBr(fimISO)} (${pluralizar(diasRestantes, 'dia', 'dias')})` : 'vence HOJE'
}

export function CartaoExperienciaVencendo() {
  const { hoje } = usePainel()
  const { fichas, ...leitura } = useFichasDoRecorte()
  const vencendo = experienciasAVencer(fichas, hoje, DIAS_A_FRENTE, ficha => estaAtivaEm(ficha, hoje))
  const janela = useJanelaDaLista(vencendo.length)
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo="Experiência vencendo" icone={<FileClock />} leitura={leitura} />
  if (!vencendo.length) return null
  return (
    <MolduraDoCartao
      titulo={`Experiência vencendo · ${vencendo.length}`}
      icone={<FileClock />}
      tom={vencendo.some(({ diasRestantes }) => diasRestantes < 0) ? 'ruim' : 'atencao'}
      rodape="nos próximos 15 dias ou já vencida · passou do prazo sem decisão, vira contrato por prazo indeterminado (art. 451 da CLT)"
      atalho={{ para: '/app/funcionarios', texto: 'abrir os colaboradores' }}
    >
      {vencendo.slice(janela.inicio, janela.fim).map(item => {
        const { id, nome, diasRestantes, podeProrrogar } = item
        return (
          <LinhaDoCartao
            key={id}
            tom={diasRestantes < 0 ? 'ruim' : diasRestantes <= FALTA_POUCO ? 'atencao' : 'neutro'}
          >
            <b>{nome}</b>
            <TextoApagado>
              {' '}
              · {quandoVence(item)}
              {podeProrrogar && ' · ainda pode prorrogar'}
            </TextoApagado>
          </LinhaDoCartao>
        )
      })}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
