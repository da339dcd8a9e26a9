import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { naData } from '@/data/passado/passado'
import { idDoTurno, soVeioDaEscala } from '../../agenda/turno'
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
  antes: Lotacao,
  { de, ate }: Periodo,
): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const { id, funcionarioId } = antes
  const pessoa = await banco.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`)
  await banco.transacao(async t => {
    const [lotacao, turnos] = await Promise.all([
      t.ler<Lotacao>(`${raiz}/escalas/${id}`),
      t.buscar<Turno>(`${raiz}/turnos`, {
        filtros: [
          ['funcionarioId', '==', funcionarioId],
          ['data', '>=', de],
          ['data', '<=', ate],
        ],
      }),
    ])
    if (!lotacao) return
    const porDia = agruparPor(turnos, ({ data }) => data)
    for (const { id: eraOTurno, ...turno } of turnos.filter(soVeioDaEscala)) {
      const { data } = turno
      const { postoId } = naData(lotacao, data)
      const noNovo = { ...turno, postoId }
      const saiu = turno.postoId === naData(antes, data).postoId && turno.postoId !== postoId
      if (!saiu || !postoId || porDia.get(data)!.some(outro => outro.postoId === postoId)) continue
      if (!ehDiarista(noNovo, { pessoa, escalas: [lotacao] })) continue
      if ((await t.ler<Extra>(`${raiz}/extras/${eraOTurno}`))?.status === 'enviado') continue
      if ((await bateuNoPosto(turno, banco, raiz)) || !(await bateuNoPosto(noNovo, banco, raiz))) continue
      t.apagar(`${raiz}/turnos/${eraOTurno}`)
      t.criar(`${raiz}/turnos/${idDoTurno(postoId, data, funcionarioId)}`, noNovo)
    }
  })
}
