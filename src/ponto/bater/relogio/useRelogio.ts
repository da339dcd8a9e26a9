import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { turnoPublicado } from '@/escalas/agenda/turno'
import { useOntem } from '@/shell/aparelho/useOntem'
import { vinculoDoAparelho } from '@/shell/aparelho/vinculo'
import { postosAtendidos, quemBateNoAparelho } from '../postosDoRelogio'
import { ultimasDoAparelho } from '../repp'
import { useUltimasBatidas } from '../useUltimasBatidas'
import type { Relogio } from './relogio'

const BATIDAS_DO_APARELHO = 200
/** Acima disto, as batidas de cada pessoa só se pedem quando ela chega. */
const PESSOAS_ACOMPANHADAS = 1_000

/** O relógio é nulo até chegar tudo: com meia leitura, ele recusaria quem pode bater. */
export function useRelogio(dispositivoId: string) {
  const { data: aparelho, erro } = useDoc('dispositivos', dispositivoId)
  const postos = useCollection('postos')
  const clientes = useCollection('clientes_nomes')
  const escalas = useCollection('escalas')
  const rostos = useCollection('biometria', onde('ativo', '==', true))
  const batidas = useCollection('pontos', ...ultimasDoAparelho(dispositivoId, BATIDAS_DO_APARELHO))
  const atendidos = postosAtendidos({ aparelho, postos: postos.data })
  const desde = useOntem()
  const turnos = useCollection(
    atendidos.length ? 'turnos' : semColecao,
    ...(atendidos.length ? [onde('postoId', 'in', atendidos), onde('data', '>=', desde)] : []),
  )
  const leituras = [postos, clientes, escalas, rostos, batidas, turnos]
  // À meia-noite os turnos se pedem de novo, e quem está batendo não pode perder a tela: ficam os de antes.
  const [abriu, abrir] = useState(false)
  if (!abriu && aparelho && leituras.every(({ carregando }) => !carregando)) abrir(true)
  const chegou = abriu && leituras.every(({ erro }) => !erro)

  const semBatidas = useMemo(() => {
    if (!aparelho || !chegou) return null
    const id = aparelho.clienteId ?? ''
    const { nome, razaoSocial } = clientes.data.find(cliente => cliente.id === id) ?? {}
    return {
      aparelho,
      cliente: { id, nome: nome || razaoSocial || vinculoDoAparelho()?.clienteNome || '' },
      clientes: clientes.data,
      postos: postos.data,
      escalas: escalas.data,
      turnos: turnos.data.filter(turnoPublicado),
      batidasDoAparelho: batidas.data,
    }
  }, [aparelho, chegou, clientes.data, postos.data, escalas.data, turnos.data, batidas.data])

  const pessoas = useMemo(() => {
    if (!semBatidas) return []
    const { aparelho, turnos, batidasDoAparelho } = semBatidas
    const cobrindo = [...turnos, ...batidasDoAparelho.filter(({ cobertura }) => cobertura)].map(c => c.funcionarioId)
    const daqui = quemBateNoAparelho({ ...semBatidas, dispositivoId: aparelho.id, cobrindo })
    // Quem bateu aqui há pouco, e já não é daqui, pode ter um turno por acabar.
    const recentes = batidasDoAparelho.map(({ funcionarioId }) => funcionarioId)
    return [...new Set([...daqui, ...recentes])].slice(0, PESSOAS_ACOMPANHADAS)
  }, [semBatidas])
  const batidasDe = useUltimasBatidas(pessoas)
  const relogio = useMemo((): Relogio | null => semBatidas && { ...semBatidas, batidasDe }, [semBatidas, batidasDe])
  return { aparelho, relogio, rostos: rostos.data, erro: erro ?? leituras.find(({ erro }) => erro)?.erro }
}
