import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, partesNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { naData } from '@/data/passado/passado'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { Ronda } from '../../tipos'
import { aindaResponde, instanteDaHora } from '../janelas'
import { contarNoite, type NoiteContada, type ResumoDaNoite, resumirNoite } from '../resumoDaNoite'
import { caminhoDoDito, contarAoCliente, type ResumoDito, ULTIMA_HORA } from './contarAoCliente'
import { lerExecucoesDaRonda } from './execucoesPorRonda'

/** A que de manhã passou a outro cliente fez a noite para o de antes, e foi esse que pediu, ou não, o resumo dela. */
function comoEraNaNoite(ronda: Ronda, data: Dia): Ronda {
  const { clienteId, postoId, resumoDiarioCliente } = naData(ronda, data)
  return clienteId === ronda.clienteId ? ronda : { ...ronda, clienteId, postoId, resumoDiarioCliente }
}

/**
 * A noite que acabou, de cada cliente, para quem chega de manhã: o painel só lê o placar. Um posto até as sete, ou de 24
 * horas, conta-se outra vez a cada hora até acabar, e só então o cliente o recebe.
 */
export default rotinaPorAmbiente({
  quando: `10 6-${ULTIMA_HORA} * * *`,
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const data = somarDias(diaNoFuso(marcada.getTime()), -1)
    const { hora } = partesNoFuso(marcada)
    const contados = await banco.buscar<ResumoDaNoite>(`${raiz}/rondas_resumos`, { filtros: [['data', '==', data]] })
    const jaContados = agruparPor(contados, ({ clienteId }) => clienteId)
    const rondas = (await banco.buscar<Ronda>(`${raiz}/rondas`))
      .filter(
        ronda => ehPontoBase(ronda) && aindaResponde(ronda, instanteDaHora(data, '')) && ronda.janelasBase?.length,
      )
      .map(ronda => comoEraNaNoite(ronda, data))
      .filter(({ clienteId }) => clienteId)
    for (const [clienteId, doCliente] of agruparPor(rondas, ronda => ronda.clienteId!)) {
      const anteriores = jaContados.get(clienteId) ?? []
      const ultimo = await banco.ler<ResumoDito>(caminhoDoDito(raiz, clienteId))
      const dito = ultimo?.data === data ? ultimo : null
      const falta = anteriores.some(({ porAcabar }) => porAcabar) || dito?.porCorrigir || dito?.porMandar
      if (anteriores.length && !falta) continue
      const noites: NoiteContada[] = []
      const paraOCliente: NoiteContada[] = []
      for (const ronda of doCliente) {
        const execucoes = await lerExecucoesDaRonda(banco, raiz, ronda.id, { de: data, ate: data })
        const contadas = contarNoite(ronda, execucoes, data, Date.now())
        noites.push(...contadas)
        if (ronda.resumoDiarioCliente) paraOCliente.push(...contadas)
      }
      if (paraOCliente.length && (hora === ULTIMA_HORA || paraOCliente.every(({ acabou }) => acabou)))
        await contarAoCliente(meios, { ambiente, clienteId, data, hora, noites: paraOCliente }, dito)
      const lote = banco.lote()
      for (const { id } of anteriores) lote.apagar(`${raiz}/rondas_resumos/${id}`)
      for (const { id, ...resumo } of resumirNoite(clienteId, data, noites))
        lote.gravar(`${raiz}/rondas_resumos/${id}`, resumo)
      await banco.escrever(lote)
    }
  },
})
