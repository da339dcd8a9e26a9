/*
 * Lists who missed work this month without a justification, and keeps apart what cannot be stated
 * as an absence. Each person's result from contarFaltas goes into one memo, which splits the
 * absences into confirmed and still to be confirmed, and sets aside the names of those who could
 * not be assessed. An empty list of confirmed absences leads to the all-clear frame, and otherwise
 * they are shown grouped by person. Both frames share the same icon, footer and shortcut.
 */
import { CalendarX2 } from 'lucide-react'
import { useMemo } from 'react'
import { diaEMes, mesBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { pluralizar } from '@/data/texto/basico'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { linkDoEspelhoDePonto } from '@/ponto/folhaManual/linkDoEspelhoDePonto'
import {
  daMaisAntiga,
  faltasPorPessoa,
  resumoDasFaltas,
  separarPorConfirmar,
  textoPorConfirmar,
  type UrgenciaDaFalta,
  urgenciaGeral,
} from '@/ponto/frequencia/faltas'
import { useDiasSemFonte } from '@/ponto/frequencia/useDiasSemFonte'
import { usePainel } from '../../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../../quadro/moldura/CartaoSemLeitura'
import { DuasListas } from '../../../quadro/moldura/DuasListas'
import {
  LinhaDeTudoCerto,
  LinhaDoCartao,
  MotivoDoCartao,
  SoDePerto,
  TextoApagado,
} from '../../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../../quadro/moldura/MolduraDoCartao'
import { contarFaltas } from './contasDoMes'
import { useContaDoMes, useDadosDoMes } from './useContaDoMes'

const TITULO = 'Faltas sem justificativa'
/**
 * Typed over UrgenciaDaFalta, so a new urgency without a tone fails to compile.
 */
const TOM_DA_URGENCIA: Readonly<Record<UrgenciaDaFalta, TomDoGrafico>> = {
  critica: 'ruim',
  atencao: 'atencao',
  recente: 'neutro',
}
const NOMES_A_VISTA = 3

export function CartaoFaltasSemJustificativa() {
  const { apuraveis, hoje } = usePainel()
  const { dados, estado: daLeitura } = useDadosDoMes()
  const { contas, ...conta } = useContaDoMes(apuraveis, dados, contarFaltas)
  const { dias: semFonte, estado: dosTurnos } = useDiasSemFonte(hoje.slice(0, 7))
  const { apuradas, semApurar, faltas, porConfirmar, pessoas } = useMemo(() => {
    // Null results belong to people the time clock does not judge; they count neither as assessed
    // nor as impossible to assess.
    const julgadas = (contas ?? []).filter(uma => uma !== null)
    // flatMap has just created this array, so sorting it in place leaves each person's own list
    // untouched. The order is set before the split, over everyone's absences together.
    const separadas = separarPorConfirmar(julgadas.flatMap(uma => uma.faltas).sort(daMaisAntiga), semFonte)
    return {
      apuradas: julgadas.filter(({ apurada }) => apurada).length,
      semApurar: julgadas.flatMap(({ apurada, nome }) => (apurada ? [] : nome)),
      ...separadas,
      pessoas: faltasPorPessoa(separadas.faltas),
    }
  }, [contas, semFonte])
  // The state of the shifts is merged in as well, because without semFonte an absence still to be
  // confirmed could be listed as certain.
  const estado = estadoDasLeituras(daLeitura, conta, dosTurnos)
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<CalendarX2 />} leitura={estado} />
  // People whose month could not be assessed. Their faltas list is empty, so without this number
  // they would look the same as people who never missed a day.
  const fora = semApurar.length
  const semSeSaber = porConfirmar.length > 0 && <MotivoDoCartao>{textoPorConfirmar(porConfirmar)}</MotivoDoCartao>
  const moldura = {
    icone: <CalendarX2 />,
    rodape: [
      `competência ${mesBr(hoje.slice(0, 7))}, ${apuradas} pessoa(s) apurada(s)`,
      'desconta o dia e glosa a medição do cliente (o DSR depende do contador)',
      fora > 0 && `${fora} sem como apurar (o sistema NÃO sabe se faltou)`,
    ]
      .filter(Boolean)
      .join(' · '),
    atalho: { para: linkDoEspelhoDePonto(null, hoje.slice(0, 7)), texto: 'abrir o espelho de ponto' },
  }
  // No confirmed absence is not enough for a 'bom' tone: one person who could not be assessed, or
  // one absence to be confirmed, makes it 'atencao'. With five such people, the first three names
  // appear, followed by an ellipsis.
  if (!faltas.length)
    return (
      <MolduraDoCartao titulo={TITULO} tom={fora || semSeSaber ? 'atencao' : 'bom'} {...moldura}>
        <LinhaDeTudoCerto>{resumoDasFaltas(faltas)}</LinhaDeTudoCerto>
        {semSeSaber}
        {fora > 0 && (
          <MotivoDoCartao>
            {fora} pessoa(s) com a escala incompleta no cadastro: o mês delas não é apurável, então este "limpo" não
            vale para elas. {semApurar.slice(0, NOMES_A_VISTA).join(' · ')}
            {fora > NOMES_A_VISTA && ' …'}
          </MotivoDoCartao>
        )}
      </MolduraDoCartao>
    )
  // The title counts absences while the lines count people, so someone absent on two days adds two
  // to the title and one line. The second list receives at most one item, the number itself, which
  // makes its notice a single row however many people it covers.
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(faltas.length, 'falta', 'faltas')} sem justificativa`}
      tom={urgenciaGeral(faltas) === 'critica' ? 'ruim' : 'atencao'}
      {...moldura}
    >
      <DuasListas
        primeira={pessoas}
        daPrimeira={aVista =>
          aVista.map(({ funcionarioId, funcionarioNome, dias, urgencia }) => (
            <LinhaDoCartao key={funcionarioId} tom={TOM_DA_URGENCIA[urgencia]}>
              <b>{funcionarioNome}</b> —{' '}
              <TextoApagado>
                {dias.length === 1 ? 'dia' : 'dias'} {dias.map(diaEMes).join(' · ')}
              </TextoApagado>
            </LinhaDoCartao>
          ))
        }
        segunda={fora > 0 ? [fora] : []}
        daSegunda={() => (
          <MotivoDoCartao>
            E {fora} pessoa(s) que o sistema não consegue apurar (escala incompleta no cadastro)
            <SoDePerto> — elas podem ter faltas que não estão nesta conta.</SoDePerto>
          </MotivoDoCartao>
        )}
      />
      {semSeSaber}
    </MolduraDoCartao>
  )
}
