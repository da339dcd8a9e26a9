/*
 * Sorts the month's rows into open absences, those still to confirm and people whose month could
 * not be worked out, and hands them to AvisoDeFaltas. The days from useDiasSemFonte take part in
 * that split, so the notice waits for their reading and gives way to an error if it fails.
 */
import { useMemo } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { AvisoDeFaltas } from '../frequencia/AvisoDeFaltas'
import { faltasEmAberto, separarPorConfirmar } from '../frequencia/faltas'
import { useDiasSemFonte } from '../frequencia/useDiasSemFonte'
import type { LinhaDoEspelho } from './linhasDoEspelho'

const quem = ({ func }: LinhaDoEspelho) => ({ funcionarioId: func.id, funcionarioNome: func.nome })

export function FaltasDoEspelho({ linhas, mes }: { linhas: readonly LinhaDoEspelho[]; mes: string }) {
  const { dias: semFonte, estado } = useDiasSemFonte(mes)
  const hoje = useHoje()
  const pendencias = useMemo(() => {
    // People who are not apuravel are kept out of the absences and go to naoApurados with their
    // reason, or an empty text when there is none.
    const apuradas = linhas
      .filter(({ freq }) => freq.apuravel)
      .map(linha => ({ ...quem(linha), dias: linha.freq.dias }))
    return {
      ...separarPorConfirmar(faltasEmAberto(apuradas, hoje), semFonte),
      naoApurados: linhas
        .filter(({ freq }) => !freq.apuravel)
        .map(linha => ({ ...quem(linha), motivo: linha.freq.motivoNaoApuravel ?? '' })),
    }
  }, [linhas, semFonte, hoje])
  // Sem elas, os dias em que nenhum relógio podia ver ninguém passariam por faltas.
  if (estado.erro) return <ErroComTentar mensagem={estado.erro} />
  if (estado.carregando) return null
  return (
    <AvisoDeFaltas
      {...pendencias}
      periodo={mesBr(mes)}
      consequencia="Cada uma sai no espelho como falta e pesa no saldo."
      ondeResolver="Justifique ou corrija na ficha da pessoa, em Frequência."
    />
  )
}
