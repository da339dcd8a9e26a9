import { type Filtro, iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { lerExecucaoVisita, lerRotaDeVisita } from '../leitura'
import { semAsTiradas } from '../seguirPosicao'
import type { ExecucaoVisita, RotaDeVisita } from '../tipos'
import { fecharSeAcabou } from './fecharSeAcabou'

const ficouSem = (rota: RotaDeVisita, postosIds: readonly string[] = []): string[] =>
  postosIds.filter(postoId => !rota.postosIds.includes(postoId))

/** Mais tarde, quem o põe numa rota semanal já o quer para a próxima vez. */
const AINDA_SE_VAI_LA_MS = 12 * 60 * 60_000

/** Tirado por engano, o posto pode ter sido o que faltava: a rota fechou-se, e de volta nela ninguém lá iria. */
function voltouUmPosto({ supervisorId, visitas, postosTirados = [] }: ExecucaoVisita, rota: RotaDeVisita): boolean {
  // Passada a outra pessoa, é ela que lá vai.
  if (rota.supervisorId !== supervisorId) return false
  const visitados = new Set(visitas.map(({ postoId }) => postoId))
  return postosTirados.some(
    ({ postoId, em }) =>
      Date.now() - Date.parse(em) < AINDA_SE_VAI_LA_MS && rota.postosIds.includes(postoId) && !visitados.has(postoId),
  )
}

/**
 * O que a base tira da rota sai também da que se está fazendo: ficaria por visitar, e ela não se concluía. Um telefone sem sinal
 * ainda o pode trazer de volta, e a que a base reabre pode tê-lo de antes.
 */
export default gatilho<RotaDeVisita | ExecucaoVisita>({
  colecao: ['rotas_visitas', 'visitas_execucoes'],
  quando: ({ antes, depois }) =>
    !!antes && !!depois && !(iguais(antes.postosIds, depois.postosIds) && antes.status === depois.status),
  async executar({ ambiente, colecao, id, antes }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const mudouARota = colecao === 'rotas_visitas'
    const daRota = async () => {
      const feitas = (filtro: Filtro) =>
        banco.buscar(`${raiz}/visitas_execucoes`, { filtros: [['rotaId', '==', id], filtro] })
      const recentes = await feitas(['data', '>=', somarDias(hoje(), -1)])
      // Começada de novo, é na última que se vai ao posto que volta.
      const foiAUltima = (execucao: ExecucaoVisita) => !recentes.some(outra => outra.iniciadaEm > execucao.iniciadaEm)
      return [
        ...(await feitas(['status', '==', 'em_andamento'])),
        ...recentes.filter(execucao => execucao.status === 'concluida' && foiAUltima(execucao)),
      ]
    }
    for (const feita of mudouARota ? await daRota() : [{ id }]) {
      await banco.transacao(async t => {
        const caminho = `${raiz}/visitas_execucoes/${feita.id}` as const
        const guardada = await t.ler(caminho)
        const rotaGuardada = guardada && (await t.ler(`${raiz}/rotas_visitas/${guardada.rotaId}`))
        if (!rotaGuardada) return
        const [execucao, rota] = [lerExecucaoVisita(guardada), lerRotaDeVisita(rotaGuardada)]
        if (mudouARota && execucao.status === 'concluida' && voltouUmPosto(execucao, rota))
          t.atualizar(caminho, { status: 'em_andamento', finalizadaEm: null })
        if (execucao.status !== 'em_andamento') return
        const visitas = semAsTiradas(execucao, rota)
        const tirados = mudouARota ? ficouSem(rota, antes?.postosIds) : []
        if (visitas.length < execucao.visitas.length || tirados.length)
          t.atualizar(caminho, {
            visitas,
            postosIds: visitas.map(({ postoId }) => postoId),
            ...(tirados.length && {
              postosTirados: [
                ...(execucao.postosTirados ?? []).filter(({ postoId }) => !tirados.includes(postoId)),
                ...tirados.map(postoId => ({ postoId, em: agoraEmISO() })),
              ],
            }),
          })
      })
      // Acrescentado depois da última visita, ainda só estava na rota.
      await fecharSeAcabou(banco, raiz, feita.id)
    }
  },
})
