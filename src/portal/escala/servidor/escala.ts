import { diasDoMes, type Periodo } from '@/data/calendario/dias'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { diasSeguidos } from '@/escalas/agenda/quadro'
import { leitorDoAmbiente, lerAusencias } from '@/escalas/agenda/servidor/lerDoAmbiente'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Posto } from '@/escalas/tipos'
import { type DiaDaEscala, diasDaEscala } from '@/escalas/valendo/diasDaEscala'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'

export interface EscalaNoPortal {
  mes: string
  dias: DiaDaEscala[]
}

/** Só os registros da própria pessoa, e os postos em que ela trabalha. */
export async function lerDiasDaEscala(quem: QuemPedeNoPortal, { de, ate }: Periodo): Promise<DiaDaEscala[]> {
  const { ambiente, ficha, contexto } = quem
  const { banco } = contexto
  const ler = leitorDoAmbiente(banco, ambiente)
  const [lotacoes, turnos, ausencias, config] = await Promise.all([
    ler('escalas', ['funcionarioId', '==', ficha.id]),
    ler('turnos', ['funcionarioId', '==', ficha.id], ['data', '>=', de], ['data', '<=', ate]),
    lerAusencias(ler, { de, ate }, ficha.id),
    banco.ler<FeriadosDoAmbiente>(`orgs/${ambiente}/config/dp`),
  ])
  const ids = new Set([...lotacoesVividas(lotacoes), ...turnos].map(({ postoId }) => postoId))
  const postos = await Promise.all([...ids].map(id => banco.ler<Posto>(`orgs/${ambiente}/postos/${id}`)))
  const dias = diasSeguidos(de, (Date.parse(ate) - Date.parse(de)) / 86_400_000 + 1)
  return diasDaEscala({
    ficha,
    lotacoes,
    turnos,
    ...ausencias,
    postos: postos.filter(posto => posto !== null),
    config,
    dias,
  })
}

export const parteDaEscala: ParteDoPortal<EscalaNoPortal> = async (quem, mes) => {
  const dias = diasDoMes(mes)
  return { ok: true, dados: { mes, dias: await lerDiasDaEscala(quem, { de: dias[0]!, ate: dias.at(-1)! }) } }
}
