import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import type { ResumoDasVagas } from '../../tipos'
import type { FeriadosDoAmbiente } from '../feriadosDosPostos'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '../quadro'
import { vagasDoQuadro } from '../vagasDoQuadro'
import { lerAusencias } from './lerAusencias'

export type VagasDoDia = Pick<ResumoDasVagas, 'data' | 'porPosto' | 'totalVagos' | 'em'>

/** As vagas abertas em cada dia, de `de` em diante; nenhuma resposta para quem ainda não tem postos. */
export async function lerVagas(banco: Banco, ambiente: string, de: Dia, quantosDias = 1): Promise<VagasDoDia[]> {
  // De antes de ler: o que mudar entretanto pode não entrar na conta.
  const em = new Date().toISOString()
  const ler = leitorDoAmbiente(banco, ambiente)
  const postos = await ler('postos')
  if (!postos.length) return []
  const dias = Array.from({ length: quantosDias }, (_, i) => somarDias(de, i))
  const ate = dias.at(-1)!
  const [contratos, escalas, funcionarios, turnos, ausencias, config] = await Promise.all([
    ler('contratos'),
    ler('escalas'),
    ler('funcionarios_quadro'),
    ler('turnos', ['data', '>=', de], ['data', '<=', ate]),
    lerAusencias(ler, { de, ate }),
    banco.ler<FeriadosDoAmbiente>(`orgs/${ambiente}/config/dp`),
  ])
  return dias.map(data => {
    const quadro = criarQuadro({ postos, contratos, escalas, funcionarios, ...ausencias, config, dias: [data] })
    const doDia = turnos.filter(turno => turno.data === data)
    return { data, em, ...vagasDoQuadro(quadro(comOsTurnos(SEM_TURNOS, doDia))) }
  })
}
