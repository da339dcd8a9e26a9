/*
 * Draws the month's summary: counts, hours, explanation, schedule notes and a warning about the
 * hour bank. It only formats numbers already worked out in apuracao and banco, and it keeps no
 * state.
 */
import type { Dia } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import type { ApuracaoDoMes } from '../frequencia/apurarMes'
import { REGIMES_DO_BANCO } from '../frequencia/bancoDeHoras'
import { ExplicacaoDoMes } from '../frequencia/FrequenciaWidgets'
import { presencasDoMes, saldoEmHoras, textoDasFerias, textoDosExternos } from '../frequencia/textos'
import type { BancoDaPessoa } from './useFrequenciaDaFicha'

/**
 * Undefined means not loaded yet and shows '…', unlike a real zero, which is shown in a neutral
 * tone. A balance of 90 minutes gets 'ok' and one of -90 gets 'grave'.
 */
const saldo = (rotulo: string, minutos: number | undefined): Indicador =>
  minutos === undefined
    ? { rotulo, valor: '…' }
    : { rotulo, valor: saldoEmHoras(minutos), tom: minutos > 0 ? 'ok' : minutos < 0 ? 'grave' : 'neutro' }

/**
 * Empty extra texts are filtered out before joining, so no loose ' · ' trails the label.
 */
const contagens = (mes: ApuracaoDoMes): Indicador[] => [
  { rotulo: ['Presenças', textoDosExternos(mes)].filter(Boolean).join(' · '), valor: presencasDoMes(mes) },
  { rotulo: 'Atrasos', valor: mes.atrasos, tom: mes.atrasos ? 'atencao' : 'neutro' },
  { rotulo: 'Faltas', valor: mes.faltas, tom: mes.faltas ? 'grave' : 'neutro' },
  { rotulo: ['Faltas Justif.', textoDasFerias(mes)].filter(Boolean).join(' · '), valor: mes.atestados },
  { rotulo: 'Abonos', valor: mes.abonos },
  { rotulo: 'Folgas', valor: mes.folgas },
]

/**
 * The daily-rate row appears only when it has minutes. With banco null, the total passes undefined
 * to saldo and shows '…' while the month's balance is already there.
 */
const horas = (mes: ApuracaoDoMes, banco: BancoDaPessoa | null): Indicador[] => [
  { rotulo: 'Horas Trabalhadas', valor: duracaoEmHoras(mes.horasTrabalhadasMin) },
  { rotulo: 'Carga Esperada', valor: duracaoEmHoras(mes.cargaEsperadaMin) },
  ...(mes.horasDeDiariaMin ? [{ rotulo: 'Pagas como Diária', valor: duracaoEmHoras(mes.horasDeDiariaMin) }] : []),
  saldo('Banco do Mês', mes.saldoMin),
  saldo('Banco Total', banco?.totalMin),
]

interface PropsDoResumo {
  apuracao: ApuracaoDoMes
  banco: BancoDaPessoa | null
  /**
   * Each note is also its own React key, so the texts must differ from one another.
   */
  notas: readonly string[]
  aoCorrigir: ((dia: Dia) => void) | undefined
}

/**
 * Counts and hours need an apuravel month, while the explanation and notes appear regardless. The
 * warning needs expired or expiring minutes: 0 and 120 give 'atencao', 30 and 0 give 'impede'.
 */
export const ResumoDoMes = ({ apuracao, banco, notas, aoCorrigir }: PropsDoResumo) => (
  <>
    {apuracao.apuravel && (
      <>
        <Indicadores itens={contagens(apuracao)} />
        <Indicadores itens={horas(apuracao, banco)} />
      </>
    )}
    <ExplicacaoDoMes apuracao={apuracao} aoCorrigir={aoCorrigir} />
    <ul className="text-sm text-slate-600">
      {notas.map(nota => (
        <li key={nota}>{nota}</li>
      ))}
    </ul>
    {banco && banco.vencidoMin + banco.vencendoMin > 0 && (
      <Aviso gravidade={banco.vencidoMin ? 'impede' : 'atencao'}>
        <p className={banco.vencidoMin ? 'font-semibold' : undefined}>{banco.frase}</p>
        <p className="text-xs">{REGIMES_DO_BANCO[banco.regime].base}</p>
      </Aviso>
    )}
  </>
)
