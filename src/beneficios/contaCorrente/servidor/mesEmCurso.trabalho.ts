import type { DocumentoGuardado } from '@nuvem/servidor/armazem/porta'
import { registro } from '@nuvem/servidor/banco'
import { type Bancada, trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { fatiar } from '@/data/empresa/fatiar'
import { leitorDasBatidas } from '@/ponto/frequencia/batidasReunidas'
import { porPessoa } from '@/ponto/frequencia/registrosDoPonto'
import type { AjusteDeFrequencia, BatidasReunidas } from '@/ponto/tipos'
import { abrirParte, type ParteDaBase } from '../../pedidos/partesDaBase'
import type { ContaEmCurso } from '../abatimentoDaPessoa'
import { contarOMes, type MesContado, mesEmCurso } from '../abatimentosDoPedido'
import { frequenciaDeQuemBate } from '../mesNaConta'

export interface MesDaParte {
  parte: ParteDaBase
  reunidas: DocumentoGuardado[]
  ajustes: AjusteDeFrequencia[]
  mes: Mes
  agoraMs: number
  ate: Dia
  contas: ReadonlyMap<string, ContaEmCurso>
}

/** Receber muitas de uma vez prenderia a linha que atende a todos. */
const PESSOAS_POR_ENTREGA = 200

export default trabalho(
  async (
    { parte, reunidas, ajustes, mes, agoraMs, ate, contas }: MesDaParte,
    { entregar }: Bancada<[funcionarioId: string, contado: MesContado][]>,
  ) => {
    const base = abrirParte(parte)
    const abrir = leitorDasBatidas({ de: `${mes}-01`, ate: ultimoDiaDoMes(mes) })
    const ponto = { pontos: abrir(reunidas.map(registro<BatidasReunidas>)), ajustes: porPessoa(ajustes) }
    const agora = new Date(agoraMs)
    for (const delas of fatiar(base.funcionarios, PESSOAS_POR_ENTREGA))
      await entregar(
        delas.map(func => {
          const frequencia = frequenciaDeQuemBate(base, ponto, func, mes, agora)
          return [func.id, contarOMes(mesEmCurso(base, func, mes, { ate, frequencia }), contas.get(func.id))]
        }),
      )
    return null
  },
)
