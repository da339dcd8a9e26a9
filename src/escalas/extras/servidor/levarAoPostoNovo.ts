import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { idDoTurno, soVeioDaEscala } from '../../agenda/turno'
import { lotacoesVividas, passagensDaPessoa } from '../../jornada/lotacoesVividas'
import type { Extra, Lotacao, Turno } from '../../tipos'
import { ehDiarista } from '../extraDoTurno'
import { bateuNoPosto } from './acertarExtra'

/**
 * De quem trabalha por diária, e já estava noutro posto quando se soube, os dias publicados no de antes vão com ele, se foi no novo que
 * bateu o ponto: senão, nenhum dos dois lhos pagava.
 */
export async function levarAoPostoNovo(
  banco: Banco,
  ambiente: string,
  funcionarioId: string,
  { de, ate }: Periodo,
): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const pessoa = await banco.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`)
  await banco.transacao(async t => {
    const escalas = await t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] })
    const turnos = await t.buscar<Turno>(`${raiz}/turnos`, {
      filtros: [
        ['funcionarioId', '==', funcionarioId],
        ['data', '>=', de],
        ['data', '<=', ate],
      ],
    })
    const passagens = passagensDaPessoa(lotacoesVividas(escalas))
    const postosEm = (dia: string) =>
      passagens.flatMap(({ lotacao, inicio, fim }) => (inicio <= dia && dia < fim ? lotacao.postoId || [] : []))

    /** O posto em que afinal fez este turno. */
    async function ondeEsteve(turno: Omit<Turno, 'id'>): Promise<string | undefined> {
      const postos = postosEm(turno.data)
      if (postos.includes(turno.postoId) || (await bateuNoPosto(turno, banco, raiz))) return
      const jaPublicados = new Set(turnos.flatMap(({ data, postoId }) => (data === turno.data ? postoId : [])))
      for (const postoId of postos.filter(posto => !jaPublicados.has(posto))) {
        const noPosto = { ...turno, postoId }
        if (ehDiarista(noPosto, { pessoa, escalas }) && (await bateuNoPosto(noPosto, banco, raiz))) return postoId
      }
    }

    for (const { id, ...turno } of turnos.filter(soVeioDaEscala)) {
      const postoId = await ondeEsteve(turno)
      if (!postoId || (await t.ler<Extra>(`${raiz}/extras/${id}`))?.status === 'enviado') continue
      t.apagar(`${raiz}/turnos/${id}`)
      t.criar(`${raiz}/turnos/${idDoTurno(postoId, turno.data, funcionarioId)}`, { ...turno, postoId })
    }
  })
}
