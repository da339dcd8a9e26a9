import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, partesNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { comPadroes } from '@/shell/identidade/identidade'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { Ronda } from '../../tipos'
import { aindaResponde, instanteDaHora } from '../janelas'
import { contarNoite, type NoiteContada, type ResumoDaNoite, resumirNoite } from '../resumoDaNoite'
import { lerExecucoesDaRonda } from './execucoesPorRonda'

const RESUMO_DAS_RONDAS = 'operacoes.resumo-rondas'

async function avisarCliente(meios: Meios, ambiente: string, id: string, data: Dia, noites: readonly NoiteContada[]) {
  const raiz = `orgs/${ambiente}`
  const destino = destinoDoEnvio(await lerClienteComContatos(meios.banco, raiz, id), RESUMO_DAS_RONDAS)
  if (!destino.emails.length) return
  const { nomeExibicao } = comPadroes(await meios.banco.ler(`${raiz}/config/layout`))
  await enviarAviso(meios, {
    ambiente,
    aviso: RESUMO_DAS_RONDAS,
    chave: `resumo-rondas/${id}/${data}`,
    origem: { colecao: 'clientes', id },
    para: destino.emails,
    paraPorSetor: destino.porSetor,
    carta: {
      assunto: `Rondas: a noite de ${diaBr(data)}`,
      texto: [
        'Olá,',
        `Assim ficaram os pontos base na noite de ${diaBr(data)}.`,
        ...noites.map(({ frases }) => frases.join('\n')),
        nomeExibicao,
      ].join('\n\n'),
    },
  })
}

const ULTIMA_HORA = 23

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
    const eAUltima = partesNoFuso(marcada).hora === ULTIMA_HORA
    const contados = await banco.buscar<ResumoDaNoite>(`${raiz}/rondas_resumos`, { filtros: [['data', '==', data]] })
    const jaContados = agruparPor(contados, ({ clienteId }) => clienteId)
    const rondas = (await banco.buscar<Ronda>(`${raiz}/rondas`)).filter(
      ronda =>
        ehPontoBase(ronda) &&
        aindaResponde(ronda, instanteDaHora(data, '')) &&
        ronda.clienteId &&
        ronda.janelasBase?.length,
    )
    for (const [clienteId, doCliente] of agruparPor(rondas, ronda => ronda.clienteId!)) {
      const anteriores = jaContados.get(clienteId) ?? []
      if (anteriores.length && !anteriores.some(({ porAcabar }) => porAcabar)) continue
      const noites: NoiteContada[] = []
      const paraOCliente: NoiteContada[] = []
      for (const ronda of doCliente) {
        const execucoes = await lerExecucoesDaRonda(banco, raiz, ronda.id, { de: data, ate: data })
        const contadas = contarNoite(ronda, execucoes, data, Date.now())
        noites.push(...contadas)
        if (ronda.resumoDiarioCliente) paraOCliente.push(...contadas)
      }
      if (paraOCliente.length && (eAUltima || paraOCliente.every(({ acabou }) => acabou)))
        await avisarCliente(meios, ambiente, clienteId, data, paraOCliente)
      const lote = banco.lote()
      for (const { id } of anteriores) lote.apagar(`${raiz}/rondas_resumos/${id}`)
      for (const { id, ...resumo } of resumirNoite(clienteId, data, noites))
        lote.gravar(`${raiz}/rondas_resumos/${id}`, resumo)
      await banco.escrever(lote)
    }
  },
})
