import { comOPosto, formularioDaRota, semOPosto } from '@/campo/acompanhar/rotas/formularioDaRota'
import { salvarRota } from '@/campo/acompanhar/rotas/salvarRota'
import { lerRotaDeVisita } from '@/campo/visitar/leitura'
import { hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import type { Posto } from '@/escalas/tipos'
import { comOPonto, formularioDaRonda, semOPonto } from '@/rondas/programar/formularioDaRonda'
import { salvarRonda } from '@/rondas/programar/salvarRonda'
import type { Ronda } from '@/rondas/tipos'
import type { Vida } from '../paraTestes'
import type { Mundo, PostoDaRua } from './mundo'

const PONTOS_DE_SEMPRE = 3

/** Quem planeja muda o plano enquanto ele se faz na rua. */
export function abrirEscritorio({ casa }: Vida, { postos, supervisor }: Mundo) {
  const clienteDoPosto = (id: string) => postos.find(posto => posto.id === id)?.clientes.at(-1)?.id ?? null

  return {
    /** Um ponto a mais; quando já o há, sai. */
    async mudarOsPontos({ id: postoId, onde }: PostoDaRua) {
      const { id, ...ronda } = (await casa.ler<Ronda>('rondas')).find(uma => uma.postoId === postoId)!
      const aoAbrir = formularioDaRonda(ronda)
      const { checkpoints } = aoAbrir
      const aMais = checkpoints[PONTOS_DE_SEMPRE]
      const mudados = aMais
        ? semOPonto(checkpoints, aMais.id)
        : comOPonto(checkpoints, { lat: onde.lat, lng: onde.lng + 0.001 })
      const form = { ...aoAbrir, checkpoints: mudados }
      await salvarRonda({ id, form, aoAbrir, cadastro: { clienteDoPosto, nomeDaPessoa: () => null } })
      await casa.servidor.gatilhos.esperar()
    },

    /** O posto passa a outro cliente, desde hoje. */
    async passarDeCliente({ id: postoId, clientes }: PostoDaRua) {
      const [desde, id] = [hoje(), `${clientes[0]!.id}-${clientes.length}`]
      await casa.gravar(`clientes/${id}`, { nome: `Outro cliente do ${postoId}` })
      await updateItem('postos', postoId, { clienteId: id, valeDesde: desde })
      await casa.servidor.gatilhos.esperar()
      clientes.push({ id, desde })
    },

    /** O último posto entra na rota, ou sai dela. */
    async mudarARota(oQue: 'juntar' | 'tirar') {
      const [guardada] = await casa.ler<{ nome: string }>('rotas_visitas')
      const aoAbrir = formularioDaRota(lerRotaDeVisita(guardada))
      const { id: postoId } = postos.at(-1)!
      const tem = aoAbrir.paradas.some(parada => parada.postoId === postoId)
      if (tem === (oQue === 'juntar')) return
      const posto = (await casa.ler<Posto>('postos')).find(um => um.id === postoId)!
      const com = comOPosto(aoAbrir.paradas, posto, posto.nome)
      const paradas = 'paradas' in com ? com.paradas : semOPosto(aoAbrir.paradas, postoId)
      const nomesDe = () => ({ supervisorNome: supervisor.nome, checklistNome: null })
      await salvarRota({ id: guardada!.id, form: { ...aoAbrir, paradas }, aoAbrir, nomesDe })
      await casa.servidor.gatilhos.esperar()
    },
  }
}
