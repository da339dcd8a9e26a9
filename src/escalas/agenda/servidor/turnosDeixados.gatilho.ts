import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { folgaNoFeriado } from '../../jornada/escala'
import { CAMPOS_DA_JORNADA, folgaNaData, jornadaNaData } from '../../jornada/jornadaPorData'
import { diaEmQueFoiEncerrada, lotacaoEmVigor } from '../../jornada/lotacao'
import type { Lotacao, Posto, Turno } from '../../tipos'
import { chaveDoDia } from '../celulas'
import { type FeriadosDoAmbiente, feriadosDosPostos } from '../feriadosDosPostos'
import { porComecar, soVeioDaEscala } from '../turno'

const DECIDEM_OS_DIAS = [
  ...CAMPOS_DA_JORNADA,
  ...(['funcionarioId', 'postoId', 'status', 'jornadasAnteriores', 'diasAjustados'] as const),
]
const resumo = (lotacao: Lotacao | null) => JSON.stringify(DECIDEM_OS_DIAS.map(campo => lotacao?.[campo]))

/**
 * Um turno publicado que a lotação já não espera continuaria chamando a pessoa no relógio e no alarme. Quem foi remanejado, e ficou no
 * posto, tem nele os dias da lotação, e não os que levava do posto de antes.
 */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  quando: ({ antes, depois }) => !!antes && resumo(antes) !== resumo(depois),
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { postoId } = antes!
    const idsDosPostos = [...new Set([postoId, depois?.postoId])].flatMap(id => id || [])
    const postos = (await Promise.all(idsDosPostos.map(id => banco.ler<Posto>(`${raiz}/postos/${id}`)))).flatMap(
      posto => posto ?? [],
    )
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
        const emVigor = escalas.filter(lotacaoEmVigor)
        const jaNaoEDe = (posto: string) => !emVigor.some(lotacao => lotacao.postoId === posto)
        const deixado = (turno: Turno) =>
          (turno.postoId === postoId && soVeioDaEscala(turno)) ||
          (turno.postoId === depois?.postoId && !!turno.remanejadaDe && jaNaoEDe(turno.remanejadaDe))
        const feriados = feriadosDosPostos({ dias: turnos, postos, config })
        // Os dias zerados ficam para quem os zera, que conta quantos turnos tirou.
        const espera = (lotacao: Lotacao, { data, postoId }: Turno) =>
          lotacao.postoId === postoId &&
          (lotacaoEmVigor(lotacao) || data < diaEmQueFoiEncerrada(lotacao)) &&
          !folgaNaData(lotacao, data, false) &&
          !(feriados.has(chaveDoDia(postoId, data)) && folgaNoFeriado(jornadaNaData(lotacao, data).tipoJornada))

        for (const turno of turnos.filter(deixado))
          if (porComecar(turno, +em) && !escalas.some(lotacao => espera(lotacao, turno)))
            t.apagar(`${raiz}/turnos/${turno.id}`)
      })
  },
})
