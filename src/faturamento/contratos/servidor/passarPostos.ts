import { SEMPRE } from '@nuvem/comum/anteriores'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { type ComPassado, desdeQuandoVale, naData } from '@/data/passado/passado'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { abertoNoDia } from '@/escalas/jornada/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'

interface Passagem {
  ambiente: string
  contratoId: string
  /** De quem o contrato era. */
  de: string
  dia: Dia
}

/**
 * Os postos vão com o contrato: no cliente de antes, a medição do de agora não acharia nenhum. O cadastro de um posto diz de
 * quem ele é hoje, e por isso só vão quando o dia chega. O que já tinha fechado fica com quem o teve.
 */
export async function passarPostos(t: Transacao, { ambiente, contratoId, de, dia }: Passagem): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const contrato = await t.ler<Contrato & ComPassado>(`${raiz}/contratos/${contratoId}`)
  const { clienteId } = contrato ? naData(contrato, dia) : {}
  if (!contrato || !clienteId || clienteId === de) return
  const valeDesde = desdeQuandoVale(contrato, 'clienteId', dia)
  const doCliente = await t.buscar<Posto>(`${raiz}/postos`, { filtros: [['clienteId', '==', de]] })
  const outros = (await t.buscar<Contrato>(`${raiz}/contratos`)).filter(
    outro => outro.id !== contratoId && outro.status !== 'Encerrado' && naData(outro, dia).clienteId === de,
  )
  const cita = ({ enderecos = [] }: Pick<Contrato, 'enderecos'>, { id }: Posto) =>
    enderecos.some(({ postoId }) => postoId === id)
  /** O que não diz o contrato é do único que o cliente tinha, ou do único que o põe entre os seus locais. */
  function ehDele(posto: Posto): boolean {
    if (posto.contratoId) return posto.contratoId === contratoId
    return cita(contrato!, posto) ? !outros.some(outro => cita(outro, posto)) : valeDesde !== SEMPRE && !outros.length
  }
  const vao = doCliente.filter(posto => ehDele(posto) && (valeDesde === SEMPRE || abertoNoDia(posto, valeDesde)))
  for (const posto of vao) {
    t.atualizar(`${raiz}/postos/${posto.id}`, { clienteId, valeDesde })
    anotarDaRotina(t, ambiente, 'alteracao', 'postos', posto.id, posto, { ...posto, clienteId })
  }
}
