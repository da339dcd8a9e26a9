/*
 * Turns the choice of who covers a post into one casual shift per person and free day, and writes
 * them together as a batch. Each shift carries the moment its vacancy was seen, and the test for a
 * filled place counts only whoever arrived after that moment. When the write is refused because
 * the place is taken, the post's shifts are read to name who got in, and the answer to a question
 * decides between giving up and writing again.
 */
import { onde } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { emLista, primeiroNome } from '@/data/texto/basico'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import type { DescansoNoLote } from '../../conferir/conflitoDaNoite'
import { entreOsDias } from '../../conferir/historicoDaEscala'
import { ehDiarista } from '../../extras/extraDoTurno'
import type { CoberturaDoTurno, Turno } from '../../tipos'
import { autoria } from '../dia/gravarNoDia'
import { SEM_CARGO } from '../efetivo'
import { itemDoTurno, publicadoAgora, TURNOS_POR_GRAVACAO } from '../gravarTurnos'
import { type AlvoDaCobertura, diasLivres, type VidaDaPessoa } from './conferenciaDaCobertura'
import { ehLugarPreenchido, entraramEntretanto } from './lugarPreenchido'

interface Cobertura {
  escolhidos: readonly VidaDaPessoa[]
  alvo: AlvoDaCobertura
  /** Sem ela, vale o cargo de cada um. */
  funcao: string
  /**
   * Null leaves the shifts without `cobre`, and `entraramEntretanto` then finds nobody in their
   * place. The group id and the reinforcement mark are filled in while the shifts are built.
   */
  cobre: Omit<CoberturaDoTurno, 'grupoId' | 'reforco'> | null
  /** Quem, dos escolhidos, vai a mais do que o posto pede. */
  reforcos: readonly string[]
  /** Os empregados recebem estes dias como diária. */
  comoDiaria: boolean
  descansos: readonly DescansoNoLote[]
  /** Quando se abriu a janela em que se escolheu quem vai. */
  vagaVistaEm: string
  /** No primeiro dia, a agenda mostra por preencher o lugar de quem se cobre. */
  lugarAberto?: boolean
}

/** Quem cobre alguém não viu se já há outra pessoa no lugar dela. */
const NUNCA = new Date(0).toISOString()

async function quemJaEntrou(itens: readonly ItemDoLote[], { postoId, dias }: AlvoDaCobertura): Promise<string[]> {
  // One read spans the first to the last day, so `dias` has to come in ascending order; each new
  // shift is then compared only with those of its own day.
  const doPosto = await lerUmaVez('turnos', onde('postoId', '==', postoId), ...entreOsDias(dias[0]!, dias.at(-1)!))
  const novos = itens.map(({ id, data }) => ({ ...(data as Turno), id }))
  const entraram = novos.flatMap(novo =>
    entraramEntretanto(
      novo,
      doPosto.filter(({ data }) => data === novo.data),
    ),
  )
  // Two people chosen for the same day both run into the same occupant, and the set keeps that
  // name and day from appearing twice.
  return [...new Set(entraram.map(({ funcionarioNome, data }) => `${funcionarioNome || 'Alguém'} em ${diaBr(data)}`))]
}

/** Nula quando outra pessoa preencheu o lugar, e quem escala desiste. */
export async function gravarCobertura(
  cobertura: Cobertura,
  perguntar: (pedido: PedidoDeConfirmacao) => Promise<boolean>,
): Promise<string | null> {
  const { escolhidos, alvo, funcao, cobre, reforcos, comoDiaria, descansos, vagaVistaEm, lugarAberto } = cobertura
  const { postoId, horario } = alvo
  const { nome: porNome, em } = autoria()
  const comum = { ...publicadoAgora(), origem: 'avulso' as const }
  // One id for the whole batch: shifts of the same group are not counted as rivals, so two people
  // sent together do not look like one taking the other's place.
  const grupoId = novoDocumento('turnos').id
  const itens = escolhidos.flatMap(vida => {
    const { id: funcionarioId, nome, cargo } = vida.pessoa
    const quem = { funcionarioId, nome, horario, funcao: funcao || cargo?.trim() || SEM_CARGO }
    return diasLivres(vida, alvo).map(data => {
      // With a named person to cover, the vacancy counts as seen only on the first day, and only
      // if the agenda showed it open. The other days get `NUNCA`, so a shift already standing
      // there counts as a later arrival and raises the question.
      const jaVisto = !cobre?.funcionarioId || (lugarAberto && data === alvo.dias[0])
      const diarista = ehDiarista({ postoId, data, funcionarioId, origem: 'avulso' }, vida)
      const curto = descansos.find(({ id, dia }) => id === funcionarioId && dia === data)
      const item = itemDoTurno({ postoId, data }, quem, {
        ...comum,
        ...(cobre && { cobre: { ...cobre, grupoId, ...(reforcos.includes(funcionarioId) && { reforco: true }) } }),
        vinculo: diarista ? 'freelancer' : 'clt',
        vagaVistaEm: jaVisto ? vagaVistaEm : NUNCA,
        ...(comoDiaria && !diarista && { avisoClt: true }),
        ...(curto && { cienteDoDescanso: { porNome, em, texto: curto.texto } }),
      })
      return { ...item, criar: true }
    })
  })
  // Counted after the days already worked at this post are dropped, and checked before anything is
  // written.
  if (itens.length > TURNOS_POR_GRAVACAO)
    throw new Error(`São ${itens.length} turnos de uma vez: escale menos pessoas, ou menos dias.`)
  try {
    await gravarEmLote(itens)
  } catch (erro) {
    if (!ehLugarPreenchido(erro)) throw erro
    const entraram = await quemJaEntrou(itens, alvo)
    const querDois = await perguntar({
      titulo: 'Este lugar já está coberto',
      mensagem: `Já se escalou ${emLista(entraram) || 'alguém'}. Se era a única vaga, ficam dois no mesmo lugar, e os dois recebem.`,
      confirmar: 'Escalar também',
    })
    if (!querDois) return null
    // The answer moves the seen moment to now, so those already in place stop counting. Someone
    // arriving later can still cause a refusal, which this time goes up to the caller.
    await gravarEmLote(
      itens.map((item): ItemDoLote<'turnos'> => ({ ...item, data: { ...item.data, vagaVistaEm: agoraEmISO() } })),
    )
  }

  const nomes = escolhidos.map(({ pessoa }) => primeiroNome(pessoa.nome)).join(', ')
  const quando = alvo.dias.length > 1 ? `em ${itens.length} turno(s)` : `de ${diaBr(alvo.dias[0])}`
  // Three people over four days would make 12 shifts; if 10 were built, 2 days were skipped. With
  // a single day nothing is skipped, because `diasLivres` then returns it untested.
  const pulados = escolhidos.length * alvo.dias.length - itens.length
  const jaTinha = pulados ? ` ${pulados} dia(s) ficaram de fora: a pessoa já trabalha neste posto neles.` : ''
  return `${nomes} ${escolhidos.length > 1 ? 'entraram' : 'entrou'} na escala ${quando}.${jaTinha}`
}
