/*
 * Builds shift records for the agenda and publishes the pending ones in batches. Publishing
 * gathers from the cells the people who still need it, writes them part by part in order, and logs
 * each part once it is written. A failure stops the run and becomes an error telling how many
 * shifts had already gone in, so the user can publish again and send just the rest.
 */
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { registrarAcaoNaTrilha } from '@/data/trilha/registrar'
import { usuarioAtual } from '@/sessao/atual'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { Turno } from '../tipos'
import type { CelulaDoDia, PessoaNaCelula } from './celulas'
import { faltaPublicar } from './quadro'
import { idDoTurno } from './turno'

export const TURNOS_POR_GRAVACAO = 450

export interface LugarNaAgenda {
  postoId: string
  data: Dia
}

type QuemTrabalha = Pick<PessoaNaCelula, 'funcionarioId' | 'nome' | 'funcao' | 'horario'>

/** O turno desta pessoa neste posto e dia, exista ele ou não. */
export const itemDoTurno = (
  { postoId, data }: LugarNaAgenda,
  { funcionarioId, nome, funcao, horario }: QuemTrabalha,
  campos: Partial<Turno>,
): ItemDoLote<'turnos'> => ({
  name: 'turnos',
  id: idDoTurno(postoId, data, funcionarioId),
  data: { postoId, data, funcionarioId, funcionarioNome: nome, funcao, horario, ...campos },
})

export const publicadoAgora = () =>
  ({ estado: 'publicado', publicadoEm: agoraEmISO(), publicadoPor: usuarioAtual()?.nome ?? '' }) as const

/** Devolve a frase a mostrar; se para no meio, o erro diz até onde foi. `alvo` é o que a trilha diz que se publicou. */
export async function publicarTurnos(celulas: readonly CelulaDoDia[], alvo: string): Promise<string> {
  // Taken once, so the shifts of one publication share the same instant and author even when they
  // span several batches.
  const publicado = publicadoAgora()
  // semLog marks the items because the publication gets one trail entry per part, further down,
  // instead of one per shift.
  const itens = celulas.flatMap(celula =>
    celula.pessoas.filter(faltaPublicar).map(pessoa => ({ ...itemDoTurno(celula, pessoa, publicado), semLog: true })),
  )
  if (!itens.length) return 'Nada novo para publicar.'
  const partes = Math.ceil(itens.length / TURNOS_POR_GRAVACAO)
  for (let parte = 1; parte <= partes; parte++) {
    // Shifts written by the earlier parts. With 451 items there are 2 parts: the second starts at
    // 450 and holds one item, and if it fails the error says 450 of 451.
    const feitos = (parte - 1) * TURNOS_POR_GRAVACAO
    const daParte = itens.slice(feitos, feitos + TURNOS_POR_GRAVACAO)
    try {
      await gravarEmLote(daParte)
    } catch (erro) {
      throw new Error(
        feitos
          ? `Publiquei ${feitos} de ${itens.length} turnos; o resto NÃO foi (${motivoDoErro(erro)}). Clique em publicar de novo — o que já foi não se repete.`
          : `Nada foi publicado: ${motivoDoErro(erro)}. Tente de novo.`,
      )
    }
    // Reached only after the batch has been written. The part number keeps the entries of one
    // publication from sharing an id.
    registrarAcaoNaTrilha({
      colecao: 'turnos',
      docId: `publicacao_${publicado.publicadoEm}_${parte}`,
      alvo,
      resumo: `publicou ${daParte.length} turno(s) da escala (parte ${parte} de ${partes})`,
    })
  }
  return `${itens.length} turno(s) publicados — a equipe já vê e confirma no aplicativo.`
}
