import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { idDoTurno, soVeioDaEscala } from '../../agenda/turno'
import { horarioDaJornada } from '../../conferir/periodosDeTrabalho'
import { jornadaNaData } from '../../jornada/jornadaPorData'
import { lotacoesVividas, passagensDaPessoa } from '../../jornada/lotacoesVividas'
import type { Extra, Lotacao, Turno } from '../../tipos'
import { ehDiarista } from '../extraDoTurno'
import { esteveNoPosto } from './acertarExtra'

/** Pelas horas do posto de antes, podia não ter aparecido. */
const SEM_ALARME = { semComparecimento: null, semFonteDePresenca: null, alarmeDesfeito: null }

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
    const lotacoesEm = (dia: string) =>
      passagens.flatMap(({ lotacao, inicio, fim }) => (lotacao.postoId && inicio <= dia && dia < fim ? lotacao : []))

    /** O turno, no posto e com as horas em que afinal o fez. */
    async function comoFoi(turno: Omit<Turno, 'id'>): Promise<Omit<Turno, 'id'> | undefined> {
      const { data } = turno
      const lotacoes = lotacoesEm(data)
      const daqui = lotacoes.some(({ postoId }) => postoId === turno.postoId)
      if (daqui || (await esteveNoPosto(turno, banco, raiz))) return
      const jaPublicados = new Set(turnos.flatMap(outro => (outro.data === data ? outro.postoId : [])))
      for (const lotacao of lotacoes.filter(({ postoId }) => !jaPublicados.has(postoId))) {
        const horario = horarioDaJornada(jornadaNaData(lotacao, data)) || turno.horario
        const noPosto = { ...turno, ...SEM_ALARME, postoId: lotacao.postoId, horario }
        if (ehDiarista(noPosto, { pessoa, escalas }) && (await esteveNoPosto(noPosto, banco, raiz))) return noPosto
      }
    }

    for (const { id, ...turno } of turnos.filter(soVeioDaEscala)) {
      const novo = await comoFoi(turno)
      if (!novo || (await t.ler<Extra>(`${raiz}/extras/${id}`))?.status === 'enviado') continue
      t.apagar(`${raiz}/turnos/${id}`)
      t.criar(`${raiz}/turnos/${idDoTurno(novo.postoId, novo.data, funcionarioId)}`, novo)
    }
  })
}
