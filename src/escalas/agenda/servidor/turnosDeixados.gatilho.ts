import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { folgaNoFeriado } from '../../jornada/escala'
import { CAMPOS_DA_JORNADA, folgaNaData, jornadaNaData } from '../../jornada/jornadaPorData'
import type { Lotacao, Posto, Turno } from '../../tipos'
import { chaveDoDia } from '../celulas'
import { type FeriadosDoAmbiente, feriadosDosPostos } from '../feriadosDosPostos'
import { porComecar, soVeioDaEscala } from '../turno'

const DECIDEM_OS_DIAS = [
  ...CAMPOS_DA_JORNADA,
  ...(['funcionarioId', 'postoId', 'status', 'jornadasAnteriores', 'diasAjustados'] as const),
]
const resumo = (lotacao: Lotacao | null) => JSON.stringify(DECIDEM_OS_DIAS.map(campo => lotacao?.[campo]))

/** Um turno publicado que a lotação já não espera continuaria chamando a pessoa no relógio e no alarme. */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  quando: ({ antes, depois }) => !!antes && resumo(antes) !== resumo(depois),
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { postoId } = antes!
    const posto = await banco.ler<Posto>(`${raiz}/postos/${postoId}`)
    const config = await banco.ler<FeriadosDoAmbiente>(`${raiz}/config/dp`)

    // Com a ficha juntada a outra, a lotação que acabou trouxe os turnos dela.
    const fichas = new Set([antes!.funcionarioId, (depois ?? antes)!.funcionarioId])
    for (const funcionarioId of fichas)
      await banco.transacao(async t => {
        const [escalas, turnos] = await Promise.all([
          t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] }),
          t.buscar<Turno>(`${raiz}/turnos`, {
            filtros: [
              ['funcionarioId', '==', funcionarioId],
              ['data', '>=', diaNoFuso(em)],
            ],
          }),
        ])
        const noPosto = escalas.filter(lotacao => lotacao.postoId === postoId && lotacao.status !== 'Inativo')
        const feriados = feriadosDosPostos({ dias: turnos, postos: posto ? [posto] : [], config })
        // Os dias zerados ficam para quem os zera, que conta quantos turnos tirou.
        const espera = (lotacao: Lotacao, { data }: Turno) =>
          !folgaNaData(lotacao, data, false) &&
          !(feriados.has(chaveDoDia(postoId, data)) && folgaNoFeriado(jornadaNaData(lotacao, data).tipoJornada))

        for (const turno of turnos.filter(turno => turno.postoId === postoId && soVeioDaEscala(turno)))
          if (porComecar(turno, +em) && !noPosto.some(lotacao => espera(lotacao, turno)))
            t.apagar(`${raiz}/turnos/${turno.id}`)
      })
  },
})
