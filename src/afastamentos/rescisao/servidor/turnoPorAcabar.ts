/*
 * Tells whether someone who is leaving still has a shift to do or finish on the last day. The
 * dates settle the clear cases without a read; then the planned shifts are compared with the
 * present time, and last the clock-ins are searched for a shift still open. It works with the
 * plain database or within a transaction.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje, paraMs } from '@/data/calendario/fuso'
import { leitorDaRaiz } from '@/data/servidor/leitorDoAmbiente'
import { fimDoTurno } from '@/escalas/agenda/turno'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { diasDaEscala } from '@/escalas/valendo/diasDaEscala'
import { lerRegistrosDaEscala } from '@/escalas/valendo/servidor/lerRegistrosDaEscala'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { turnoDeQuemBate } from '@/ponto/bater/turnoDeQuemBate'
import { lerPontoDaPessoa } from './lerAcerto'

interface QuemSai {
  t: Banco | Transacao
  raiz: string
  funcionarioId: string
}

/** As lotações que o termo a refazer já desligou: se ele passa para mais tarde, voltam. */
async function desligadasPeloTermo({ t, raiz }: QuemSai, { rescisaoId }: Funcionario): Promise<readonly string[]> {
  const rescisao = rescisaoId ? await t.ler<Rescisao>(`${raiz}/${COLECAO_RESCISOES}/${rescisaoId}`) : null
  // Only a confirmed termination without reinstatement gives ids; otherwise the lotações keep the
  // status they were read with.
  return rescisao?.situacao === 'confirmada' && !rescisao.reintegracao ? rescisao.desligados.escalas : []
}

/** Se a pessoa ainda tem de fazer, ou de acabar, o turno do último dia: até lá precisa do posto e do relógio. */
export async function temTurnoPorAcabar(quem: QuemSai, ultimoDia: Dia): Promise<boolean> {
  const { t, raiz, funcionarioId } = quem
  const [agora, diaDeHoje] = [Date.now(), hoje()]
  // Days are ISO strings, so comparing them follows the calendar. If today is 2026-10-20, the 21st
  // answers true and the 18th false, while the 19th and 20th need the reads below.
  if (ultimoDia > diaDeHoje) return true
  // Nenhum plantão passa do dia seguinte.
  if (ultimoDia < somarDias(diaDeHoje, -1)) return false
  const ficha = await t.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`)
  if (!ficha) return false

  // The schedule is read as if the exit were already on ultimoDia, whatever date the record holds.
  const registros = await lerRegistrosDaEscala(t, raiz, { ...ficha, desligamentoEm: ultimoDia }, [ultimoDia])
  const desligadas = await desligadasPeloTermo(quem, ficha)
  const lotacoes = registros.lotacoes.map(lotacao =>
    desligadas.includes(lotacao.id) ? { ...lotacao, status: 'Ativo' as const } : lotacao,
  )
  const doDia = diasDaEscala({ ...registros, lotacoes }).flatMap(dia => [dia, ...(dia.outros ?? [])])
  const porAcabar = doDia.some(
    ({ tipo, entrada, saida }) =>
      tipo === 'trabalha' && agora < fimDoTurno({ data: ultimoDia, horario: `${entrada ?? ''}–${saida ?? ''}` }),
  )
  if (porAcabar) return true

  // The plan shows nothing left, but the person may still be clocked in. Starting one day earlier
  // brings in an entry made on the eve.
  const { batidas } = await lerPontoDaPessoa(
    leitorDaRaiz(t, raiz),
    { de: somarDias(ultimoDia, -1), ate: diaDeHoje },
    funcionarioId,
  )
  const { entrada } = turnoDeQuemBate(batidas, lotacoes.filter(lotacaoEmVigor), agora)
  // An open entry made on the 20th counts for a last day of the 20th, even on the next morning;
  // one made on the 21st does not.
  return !!entrada && diaNoFuso(paraMs(entrada.data)) <= ultimoDia
}
