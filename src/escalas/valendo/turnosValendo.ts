import { quemNaoSeEspera } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import { folgaNoFeriado } from '../jornada/escala'
import { jornadaNaData } from '../jornada/jornadaPorData'
import { lotacoesVividas, type Passagem, passagensDaPessoa } from '../jornada/lotacoesVividas'
import type { Lotacao, Turno } from '../tipos'
import type { Expedientes } from './expedientes'

interface Registros {
  /** De todas as pessoas dos turnos, também as encerradas e as dos outros postos. */
  lotacoes: readonly Lotacao[]
  pessoas: readonly Funcionario[]
  expedientes: Expedientes
}

type Presencas = Partial<Pick<Turno, 'presencaManual' | 'veioAfinal' | 'semComparecimento' | 'coberturaDoRelogio'>>
type TurnoAJulgar = Pick<Turno, 'postoId' | 'data' | 'funcionarioId' | 'origem'> & Presencas

/** O próprio turno diz que a pessoa veio. */
export const consta = ({ presencaManual, veioAfinal, semComparecimento, coberturaDoRelogio }: Presencas): boolean =>
  !!presencaManual ||
  !!veioAfinal ||
  !!semComparecimento?.chegouEm ||
  (!!coberturaDoRelogio && coberturaDoRelogio.situacao !== 'recusada')

/** Da saída que não diz o último dia, não se sabe se o turno do dia em que se registrou ainda se fez. */
const saiuAntesDe = (data: Dia, { lotacao, fim }: Passagem): boolean =>
  lotacao.alteracaoDaEscala?.encerradaEm ? fim <= data : fim < data

/**
 * Se o turno publicado ainda vale, com o que só depois se soube. O padrão da escala nunca o derruba: o que se publicou vale mais do que
 * ele. Quem tem as batidas pergunta-lhes primeiro: quem veio fica com o turno.
 */
export function valeOTurno({ lotacoes, pessoas, expedientes }: Registros): (turno: TurnoAJulgar) => boolean {
  const naoSeEspera = quemNaoSeEspera(pessoas)
  const fichas = mapaPorId(pessoas)
  const lotacoesDe = agruparPor(lotacoes, ({ funcionarioId }) => funcionarioId)
  const passagens = new Map<string, Passagem[]>()
  const passagensDe = (id: string) => {
    const dela = passagens.get(id) ?? passagensDaPessoa(lotacoesVividas(lotacoesDe.get(id) ?? []))
    passagens.set(id, dela)
    return dela
  }
  const deEmpregado = (lotacao: Lotacao, { funcionarioId, data }: TurnoAJulgar) => {
    const ficha = fichas.get(funcionarioId)
    return !ehFreelancer(jornadaNaData(lotacao, data)) && !(ficha && ehFreelancer(naData(ficha, data)))
  }

  return turno => {
    const { postoId, data, funcionarioId, origem } = turno
    if (consta(turno)) return true
    const { porque, feriado } = expedientes.noDia(postoId, data)
    if (porque === 'desativado' || naoSeEspera(funcionarioId, data)) return false
    // Quem foi escalado para aquele dia, num feriado, foi chamado por causa dele.
    if (origem === 'avulso') return true
    if (porque === 'feriado') return false
    const dela = passagensDe(funcionarioId)
    const daqui = dela.filter(({ lotacao }) => lotacao.postoId === postoId)
    const valia = ({ inicio, fim }: Passagem) => inicio <= data && data < fim
    if (!daqui.some(valia))
      return !daqui.some(uma => saiuAntesDe(data, uma)) && !dela.some(uma => valia(uma) && uma.chegou <= data)
    const folga = ({ lotacao }: Passagem) =>
      folgaNoFeriado(jornadaNaData(lotacao, data).tipoJornada) && deEmpregado(lotacao, turno)
    return !feriado || !daqui.filter(valia).every(folga)
  }
}

/** Os turnos que ainda valem. */
export const turnosValendo = <T extends TurnoAJulgar>(turnos: readonly T[], registros: Registros): T[] =>
  turnos.filter(valeOTurno(registros))
