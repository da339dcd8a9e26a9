import { useEffect, useState } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { escutar } from '@/data/leituras/escutar'
import { useAmbiente } from '@/data/leituras/ganchos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { lerAtorAtual } from '@/sessao/atual'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { entreOsDias } from '../conferir/historicoDaEscala'
import type { Turno } from '../tipos'
import { comOsTurnos, SEM_TURNOS, type TurnosDoQuadro } from './quadro'

interface Leitura {
  chave: string
  turnos: TurnosDoQuadro
  erro: Error | null
}

/** Os turnos do período, por posto. Recebe só o que mudou: um mês de turnos não se reagrupa a cada batida do alarme. */
export function useTurnosDoQuadro({ de, ate }: Periodo) {
  const { ator } = useAuth()
  const ambiente = useAmbiente()
  const chave = `${ambiente}/${de}/${ate}`
  const [leitura, setLeitura] = useState<Leitura | null>(null)

  useEffect(() => {
    if (!ator || ator.orgId !== ambiente) return
    const pediu = lerAtorAtual()
    let turnos: TurnosDoQuadro = SEM_TURNOS
    return escutar(consultaDaPessoa(ator, 'turnos', ...entreOsDias(de, ate)), {
      next: retrato => {
        const [gravados, saidos]: [Turno[], Turno[]] = [[], []]
        for (const { tipo, doc } of retrato.mudancas())
          (tipo === 'removed' ? saidos : gravados).push({ ...doc.data<Turno>(), id: doc.id })
        turnos = comOsTurnos(turnos, gravados, saidos)
        setLeitura({ chave, turnos, erro: null })
      },
      error: erro => {
        // Com outros direitos já se vai pedir de novo: o quadro não some por um instante.
        if (classeDoErro(erro) === 'permission-denied' && lerAtorAtual() !== pediu) return
        setLeitura({ chave, turnos: SEM_TURNOS, erro })
      },
    })
  }, [ator, ambiente, chave, de, ate])

  const atual = leitura?.chave === chave ? leitura : null
  return { data: atual?.turnos ?? SEM_TURNOS, carregando: !atual, erro: atual?.erro ?? null }
}
