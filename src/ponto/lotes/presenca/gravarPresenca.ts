/*
 * Saves a batch of presence for the people picked in the preview. Missing schedules are filled in
 * first, then the marked absences are entered one by one, and one call at the end sends the batch
 * with the days that remain. A single running tally goes through these steps and is also the
 * result. Nothing here undoes an earlier step, so an error leaves with a sentence saying what had
 * already been saved.
 */
import type { Dia, Periodo } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { algumaSemHorario, horarioQueCompletaALotacao } from '@/escalas/jornada/horarioDoPosto'
import { type DadosDaLotacao, mudarLotacao } from '@/escalas/lotar/gravarLotacao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { gravarAjusteDoDia } from '../../corrigir/gravarAjusteDoDia'
import { gravarLoteExterno } from '../gravarLote'
import type { PessoaNoLote } from './previaDoLote'

const MAIOR_NOTA = 200

interface Autor {
  uid: string
  nome: string
}

export const lancarFaltaDoLote = (funcionarioId: string, dia: Dia, nota: string, autor: Autor): Promise<string> =>
  gravarAjusteDoDia(funcionarioId, dia, 'falta', nota.slice(0, MAIOR_NOTA), autor)

/** Falso se um colega já lhe deu outro horário, ou a passou a outro posto, de que estas horas não são. */
const completarHorario = ({ escalaId, postoId }: PessoaNoLote, horas: DadosDaLotacao): Promise<boolean> =>
  mudarLotacao(escalaId, relida =>
    relida && (relida.postoId !== postoId || !algumaSemHorario([relida]))
      ? null
      : { dados: horas, opcoes: { motivo: 'Horário do contrato do posto (presença em lote)' } },
  )

/** A linha da prévia, com o que o DP marcou nela. */
export interface PessoaEscolhida extends PessoaNoLote {
  faltas: readonly Dia[]
  usarHorario: boolean
}

/**
 * The days marked as absences come out of those that enter: with entra at 5 and two faltas, 3 are
 * saved. This holds only if faltas has no repeats and lists just days whose situation is 'entra'.
 */
export const diasAGravar = ({ entra, faltas }: PessoaEscolhida): number => entra - faltas.length

/** Um dia que ainda não chegou também conta: o lote o cobre quando ele passar. */
export const temOQueGravar = ({ dias }: PessoaNoLote): boolean =>
  dias.some(({ situacao }) => situacao === 'entra' || situacao === 'futuro')

export interface PresencaGravada {
  pessoas: readonly PessoaEscolhida[]
  periodo: Periodo
  dias: number
  faltas: number
  horarios: number
}

export const emFaltasLancadas = (n: number): string => pluralizar(n, 'falta lançada', 'faltas lançadas')

/**
 * A count of zero leaves no text, and with both at zero the result is empty, which makes
 * erroQueDizAteOndeFoi drop its parenthesis.
 */
export const oQueMaisSeFez = ({ horarios, faltas }: Pick<PresencaGravada, 'horarios' | 'faltas'>): string =>
  [
    horarios > 0 && `${pluralizar(horarios, 'lotação recebeu', 'lotações receberam')} o horário`,
    faltas > 0 && emFaltasLancadas(faltas),
  ]
    .filter(Boolean)
    .join(' e ')

export const erroQueDizAteOndeFoi = (erro: unknown, feito: string): Error =>
  new Error(motivoDoErro(erro) + (feito && ` (antes de parar: ${feito})`))

/** As faltas antes do lote: se algo parar no meio, nenhum dia de falta fica pago como trabalhado. */
export async function gravarPresenca(
  pessoas: readonly PessoaEscolhida[],
  { periodo, motivo, filtro }: { periodo: Periodo; motivo: string; filtro: string },
  autor: Autor,
): Promise<PresencaGravada> {
  const dias = pessoas.reduce((soma, pessoa) => soma + diasAGravar(pessoa), 0)
  const feito = { pessoas, periodo, dias, faltas: 0, horarios: 0 }
  try {
    for (const pessoa of pessoas) {
      // When usarHorario is off, horas is false and the posting is not touched; a refusal by
      // completarHorario is not counted either.
      const horas = pessoa.usarHorario && horarioQueCompletaALotacao(pessoa.horario)
      if (horas && (await completarHorario(pessoa, horas))) feito.horarios++
    }
    for (const { funcionarioId, faltas } of pessoas)
      for (const dia of faltas.toSorted()) {
        // The fixed words take 36 of the 200 characters that lancarFaltaDoLote keeps, so a reason
        // longer than 164 loses its end.
        await lancarFaltaDoLote(funcionarioId, dia, `Falta marcada na presença em lote — ${motivo.trim()}`, autor)
        feito.faltas++
      }
    // People left with zero days are still sent, and previstos is the sum of the dias given here.
    await gravarLoteExterno({
      inicio: periodo.de,
      fim: periodo.ate,
      motivo,
      filtro,
      previstos: dias,
      pessoas: pessoas.map(pessoa => {
        const { funcionarioId, nome, escalaIds } = pessoa
        return { funcionarioId, nome, escalaIds, dias: diasAGravar(pessoa) }
      }),
    })
    return feito
  } catch (erro) {
    throw erroQueDizAteOndeFoi(erro, oQueMaisSeFez(feito))
  }
}
