import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import type { Transacao } from '@nuvem/servidor/banco'
import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type ComPassado, desdeQuandoVale, naData } from '@/data/passado/passado'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'
import { type EncerramentoDeContrato, encerrouAntes } from '../contratoSituacao'

interface Passagem {
  ambiente: string
  /** O contrato como era, e o último dia em que foi do cliente que o perde. */
  era: Contrato & ComPassado
  ate: Dia
  /** Como ficou, e o dia em que já é do outro. */
  contrato: Contrato & ComPassado
  dia: Dia
}

const clienteEm = (registro: { clienteId?: string } & ComPassado, dia: Dia) => naData(registro, dia).clienteId

/** O que o posto foi de outros, que não o cliente do contrato, não muda por o contrato mudar. */
function desdeQuandoVai(posto: Posto & ComPassado, era: Contrato & ComPassado, valeDesde: ValeDesde): ValeDesde {
  if (valeDesde === SEMPRE) return valeDesde
  const deOutro = posto.anteriores?.findLast(
    ({ campo, ate, valor }) => campo === 'clienteId' && ate >= valeDesde && valor !== clienteEm(era, ate),
  )
  return deOutro ? somarDias(deOutro.ate, 1) : valeDesde
}

/**
 * Os postos vão com o contrato: no cliente de antes, a medição do de agora não acharia nenhum. O cadastro de um posto diz de
 * quem ele é hoje, e por isso só vão quando o dia chega. O que já tinha fechado fica com quem o teve.
 */
export async function passarPostos(t: Transacao, { ambiente, era, ate, contrato, dia }: Passagem): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const contratoId = contrato.id
  const de = clienteEm(era, ate)
  const clienteId = clienteEm(contrato, dia)
  if (!de || !clienteId || clienteId === de) return
  const valeDesde = desdeQuandoVale(contrato, 'clienteId', dia)
  const doCliente = await t.buscar<Posto & ComPassado>(`${raiz}/postos`, { filtros: [['clienteId', '==', de]] })
  const contratos = await t.buscar<Contrato>(`${raiz}/contratos`)
  const encerramentosDe = agruparPor(
    await t.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`),
    um => um.contratoId,
  )
  const vigenteDe = (outro: Contrato, cliente: string) =>
    outro.id !== contratoId &&
    clienteEm(outro, dia) === cliente &&
    !encerrouAntes(outro, encerramentosDe.get(outro.id) ?? [], dia)
  const outros = contratos.filter(outro => vigenteDe(outro, de))
  const cita = ({ enderecos = [] }: Pick<Contrato, 'enderecos'>, { id }: Posto) =>
    enderecos.some(({ postoId }) => postoId === id)
  const chegou = desdeQuandoVale(era, 'clienteId', ate)
  const nuncaFoi = chegou !== SEMPRE && (valeDesde === SEMPRE || valeDesde <= chegou)
  /** O que não diz o contrato é do único que o cliente tinha, ou do único que o põe entre os seus locais. */
  function ehDele(posto: Posto & ComPassado): boolean {
    if (posto.contratoId) return posto.contratoId === contratoId
    const deOutro = outros.some(outro => cita(outro, posto))
    // Desfeita a passagem, saem os que vieram nela; os que o cliente já tinha são dele.
    if (nuncaFoi) return !deOutro && clienteEm(posto, somarDias(chegou, -1)) === clienteEm(era, somarDias(chegou, -1))
    return cita(contrato, posto) ? !deOutro : valeDesde !== SEMPRE && !outros.length
  }
  const vao = doCliente.filter(posto => ehDele(posto) && (valeDesde === SEMPRE || abertoNoDia(posto, valeDesde)))
  const mudar = (posto: Posto, campos: Partial<Posto>, desde: ValeDesde) => {
    t.atualizar(`${raiz}/postos/${posto.id}`, { ...campos, valeDesde: desde })
    anotarDaRotina(t, ambiente, {
      acao: 'alteracao',
      colecao: 'postos',
      docId: posto.id,
      antes: posto,
      depois: { ...posto, ...campos },
    })
  }
  for (const posto of vao) mudar(posto, { clienteId, contratoId }, desdeQuandoVai(posto, era, valeDesde))

  // Sem dizerem de que contrato são, os que o cliente já tinha medir-se-iam também neste. Desfeita a passagem, ficam como eram.
  if (nuncaFoi) return
  const doNovo = contratos.filter(outro => vigenteDe(outro, clienteId))
  const jaTinha = await t.buscar<Posto & ComPassado>(`${raiz}/postos`, { filtros: [['clienteId', '==', clienteId]] })
  for (const posto of jaTinha.filter(um => !um.contratoId && !vao.some(({ id }) => id === um.id))) {
    const queOCitam = doNovo.filter(outro => cita(outro, posto))
    const [seu, ...mais] = queOCitam.length ? queOCitam : doNovo
    const veio = desdeQuandoVale(posto, 'clienteId')
    const veioDepois = veio !== SEMPRE && (valeDesde === SEMPRE || veio > valeDesde)
    if (seu && !mais.length) mudar(posto, { contratoId: seu.id }, veioDepois ? veio : valeDesde)
  }
}
