import type { Registro } from '@nuvem/servidor/banco'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type ComPassado, desdeQuandoMudou } from '@/data/passado/passado'
import { gravarAosPoucos } from '@/data/servidor/gravarAosPoucos'
import type { RondaSemTrilha } from '../../acompanhar/rondaSemTrilha'
import type { JustificativaRonda, Ronda } from '../../tipos'
import { lugarDaVolta } from '../rondaProgramacao'
import { clienteDaNoite, type FeitaOuExplicada, noiteDe, passarVolta } from './clienteDaNoite'
import { passarPlacares } from './passarPlacares'

type ComOPassado = Ronda & ComPassado

/**
 * O cliente que se diz tarde, ou se corrige, também é o das noites que já se fizeram: ficando com o outro, a este pareceriam por
 * fazer.
 */
export default gatilho<ComOPassado>({
  colecao: 'rondas',
  quando: ({ antes, depois }) => !!antes && !!depois && !!desdeQuandoMudou(antes, depois, 'clienteId'),
  async executar({ ambiente, id, antes }, meios) {
    // Nada disto é novo para quem se avisa do que a ronda faz.
    const banco = meios.banco.semGatilhos()
    const raiz = `orgs/${ambiente}`
    const ronda = await banco.ler<ComOPassado>(`${raiz}/rondas/${id}`)
    const desde = ronda && desdeQuandoMudou(antes!, ronda, 'clienteId')
    if (!desde) return
    const feitas = await banco.buscar<RondaSemTrilha>(`${raiz}/rondas_sem_trilha`, {
      filtros: [
        ['rondaId', '==', id],
        ['data', '>=', desde],
      ],
    })
    const justificadas = await banco.buscar<JustificativaRonda>(`${raiz}/rondas_justificativas`, {
      filtros: [
        ['data', '>=', desde],
        ['rondaId', '==', id],
      ],
    })
    const passam = (todas: readonly Registro<FeitaOuExplicada>[]) =>
      todas.flatMap(feita => {
        const clienteId = clienteDaNoite(ronda, feita)
        const era = feita.clienteId ?? null
        // A que já era de outro mudou antes de a ronda guardar de quem foi.
        return era !== clienteId && era === lugarDaVolta(antes!, noiteDe(ronda, feita)).clienteId
          ? { id: feita.id, clienteId }
          : []
      })
    const motivos = banco.lote()
    for (const { id: justificada, clienteId } of passam(justificadas))
      motivos.atualizar(`${raiz}/rondas_justificativas/${justificada}`, { clienteId })
    await banco.escrever(motivos)
    await gravarAosPoucos(banco, passam(feitas), (lote, volta) => passarVolta(banco, lote, { raiz, ...volta }))
    await passarPlacares(banco, raiz, { era: antes!, ronda, desde })
  },
})
