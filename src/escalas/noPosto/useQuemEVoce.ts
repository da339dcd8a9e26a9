import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Sugestao } from '@/data/ui/listas/CampoComLista'
import { useAuth } from '@/sessao/contexto'
import { ehContaDoPosto } from '@/sessao/permissoes/perfil'
import { useOntem } from '@/shell/aparelho/useOntem'
import type { Turno } from '../tipos'

/** A mesma leitura com que o telefone do posto abre as rondas: sem sinal, só responde o que ele já leu. */
const DIAS_DE_TURNOS = 8

/** Uma vez cada pessoa com turno até hoje, com o horário do último. */
function escaladosNoPosto(turnos: readonly Turno[], dia: string): Sugestao[] {
  const vieram = turnos
    .filter(({ data, estado, funcionarioNome }) => data <= dia && estado !== 'recusado' && funcionarioNome)
    .toSorted((a, b) => a.data.localeCompare(b.data))
  return [
    ...new Map(
      vieram.map(({ funcionarioId, funcionarioNome = '', horario = '' }) => [
        funcionarioId,
        { id: funcionarioId, nome: funcionarioNome.trim(), detalhe: horario },
      ]),
    ).values(),
  ]
}

/** O telefone do posto passa de mão em mão: antes de mandar, pergunta a quem o tem o nome. As outras contas são de alguém. */
export function useQuemEVoce() {
  const { ator } = useAuth()
  const pergunta = ehContaDoPosto(ator?.perfil)
  const desde = useOntem()
  const turnos = useCollection(
    pergunta ? 'turnos' : semColecao,
    onde('postoId', '==', ator?.perfil?.postoId ?? '-'),
    onde('data', '>=', desde),
    onde('data', '<=', somarDias(desde, DIAS_DE_TURNOS)),
  )
  const [dito, mudar] = useState('')
  const sugestoes = useMemo(() => escaladosNoPosto(turnos.data, hoje()), [turnos.data])
  const nome = dito.trim()
  // Dois com o mesmo nome não se distinguem: fica só o nome.
  const comEsteNome = sugestoes.filter(escalado => escalado.nome === nome)
  return {
    /** Nulo onde a conta diz quem é. */
    campo: pergunta ? { valor: dito, aoMudar: mudar, sugestoes } : null,
    erro: pergunta && !nome && 'Diga quem você é.',
    quem: pergunta
      ? { nome, funcionarioId: comEsteNome.length === 1 ? comEsteNome[0]!.id : '' }
      : { nome: ator?.nome ?? '' },
  }
}
