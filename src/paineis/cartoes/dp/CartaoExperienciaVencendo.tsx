/*
 * Warns about trial contracts that are ending, have ended, or do not say how long they last. The
 * dashboard's people tell who is on such a contract; the full records are then read by contract
 * type and cut back to those same people. Active ones become lines with a tone and a sentence, and
 * the worst tone colours the card.
 */
import { onde } from '@nuvem/cliente/banco'
import { FileClock } from 'lucide-react'
import {
  type ExperienciaAVencer,
  ehContratoDeExperiencia,
  experienciaDaFicha,
  experienciasAVencer,
} from '@/cadastro/prazos/experiencia'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

/**
 * The footer spells out the 15 days by hand, so both have to change together.
 */
const DIAS_A_FRENTE = 15
const FALTA_POUCO = 5

/**
 * With -1 days left it has expired, with 0 it ends today, and with 3 the sentence gives the date
 * and the days. An expired one returns early and so never mentions extension.
 */
function quandoVence({ fimISO, diasRestantes, podeProrrogar }: ExperienciaAVencer): string {
  if (diasRestantes < 0) return `venceu em ${diaBr(fimISO)}`
  const quando = diasRestantes
    ? `vence em ${diaBr(fimISO)} (${pluralizar(diasRestantes, 'dia', 'dias')})`
    : 'vence HOJE'
  return podeProrrogar ? `${quando} · ainda pode prorrogar` : quando
}

/**
 * Negative is red, 0 to 5 calls for attention, and 6 onwards is neutral.
 */
function tomDe({ diasRestantes }: ExperienciaAVencer): TomDoGrafico {
  if (diasRestantes < 0) return 'ruim'
  return diasRestantes <= FALTA_POUCO ? 'atencao' : 'neutro'
}

/** Sem os dias na ficha não se sabe quando acaba: não venceu no dia da admissão. */
const semOsDias = (ficha: Funcionario, hoje: Dia): boolean =>
  !!experienciaDaFicha(ficha, hoje)?.problemas.includes('dias-invalidos')

/** O quadro diz quem está em experiência, e só a ficha inteira diz por quantos dias: lê-se a desses, e não a de todos. */
function useFichasEmExperiencia() {
  const { funcionarios, postos, leitura } = usePainel()
  const emExperiencia = funcionarios?.filter(({ vinculo }) => ehContratoDeExperiencia(vinculo)) ?? []
  const daqui = new Set(emExperiencia.map(({ id }) => id))
  // Without repeats and in a fixed order, so the same set of types asks the same query whatever
  // the order of the people.
  const vinculos = [...new Set(emExperiencia.map(({ vinculo }) => vinculo))].sort()
  // With nobody on trial there are no types to ask for, and semColecao takes the place of the
  // collection.
  const lidas = useColecaoConferida(vinculos.length ? 'funcionarios' : semColecao, onde('vinculo', 'in', vinculos))
  // The query goes by contract type and may bring people outside the dashboard's current
  // selection; only those in it stay.
  const fichas = lidas.data.filter(({ id }) => daqui.has(id))
  return { fichas, ...estadoDasLeituras(lidas, leituraDosCadastros({ postos, leitura })) }
}

export function CartaoExperienciaVencendo() {
  const { hoje } = usePainel()
  const { fichas, ...leitura } = useFichasEmExperiencia()
  // The flag splits the active records in two: each falls either among those with valid days or
  // among those without, so nobody is listed twice.
  const daqui = (incompletas: boolean) =>
    experienciasAVencer(
      fichas,
      hoje,
      DIAS_A_FRENTE,
      ficha => estaAtivaEm(ficha, hoje) && semOsDias(ficha, hoje) === incompletas,
    )
  // Those without the days come last and with a fixed tone and text, since a tone or sentence
  // drawn from their remaining days would state a date nobody entered.
  const linhas = [
    ...daqui(false).map(item => ({ ...item, tom: tomDe(item), texto: quandoVence(item) })),
    ...daqui(true).map(item => ({ ...item, tom: 'atencao' as const, texto: 'a ficha não diz quantos dias dura' })),
  ]
  // A hook, so it stays above the early returns; it receives the length of both groups together.
  const janela = useJanelaDaLista(linhas.length)
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo="Experiência vencendo" icone={<FileClock />} leitura={leitura} />
  if (!linhas.length) return null
  return (
    <MolduraDoCartao
      titulo={`Experiência vencendo · ${linhas.length}`}
      icone={<FileClock />}
      tom={linhas.some(({ tom }) => tom === 'ruim') ? 'ruim' : 'atencao'}
      rodape="nos próximos 15 dias ou já vencida · passou do prazo sem decisão, vira contrato por prazo indeterminado (art. 451 da CLT)"
      atalho={{ para: '/app/funcionarios', texto: 'abrir os colaboradores' }}
    >
      {linhas.slice(janela.inicio, janela.fim).map(({ id, nome, tom, texto }) => (
        <LinhaDoCartao key={id} tom={tom}>
          <b>{nome}</b>
          <TextoApagado> · {texto}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
