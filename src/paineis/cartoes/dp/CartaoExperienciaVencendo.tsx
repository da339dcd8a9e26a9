import { onde } from '@nuvem/cliente/banco'
import { FileClock } from 'lucide-react'
import { type ExperienciaAVencer, ehContratoDeExperiencia, experienciasAVencer } from '@/cadastro/prazos/experiencia'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

const DIAS_A_FRENTE = 15
const FALTA_POUCO = 5

function quandoVence({ fimISO, diasRestantes }: ExperienciaAVencer): string {
  if (diasRestantes < 0) return `venceu em ${diaBr(fimISO)}`
  return diasRestantes ? `vence em ${diaBr(fimISO)} (${pluralizar(diasRestantes, 'dia', 'dias')})` : 'vence HOJE'
}

/** O quadro diz quem está em experiência, e só a ficha inteira diz por quantos dias: lê-se a desses, e não a de todos. */
function useFichasEmExperiencia() {
  const { funcionarios, postos, leitura } = usePainel()
  const emExperiencia = funcionarios?.filter(({ vinculo }) => ehContratoDeExperiencia(vinculo)) ?? []
  const daqui = new Set(emExperiencia.map(({ id }) => id))
  const vinculos = [...new Set(emExperiencia.map(({ vinculo }) => vinculo))].sort()
  const lidas = useColecaoConferida(vinculos.length ? 'funcionarios' : semColecao, onde('vinculo', 'in', vinculos))
  const fichas = lidas.data.filter(({ id }) => daqui.has(id))
  return { fichas, ...estadoDasLeituras(lidas, leituraDosCadastros({ postos, leitura })) }
}

export function CartaoExperienciaVencendo() {
  const { hoje } = usePainel()
  const { fichas, ...leitura } = useFichasEmExperiencia()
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
