/*
 * Holds the state and the actions behind the panel of one posto on one day. The screen calls
 * `agir` with an action and a person; it either switches the panel to another mode, navigates or
 * prints, or runs a write through `gravar`. Removals leave a `desfazer` entry that can be
 * reverted, and trocas pile up in `porPublicar` until someone publishes them. Absence changes
 * first pass through the closed-month question.
 */
import { useMemo, useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { comPontoFinal, pluralizar } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useNavegar } from '@/shell/inicio/navegar'
import { encerrarLotacao, reabrirLotacao } from '../../lotar/gravarLotacao'
import { pedirUltimoDia } from '../../lotar/ultimoDiaNoPosto'
import { confirmarSeMesFechado } from '../../mesFechado/confirmarSeMesFechado'
import { useImpressaoDaEscala } from '../../relatorios/useImpressaoDaEscala'
import type { Lotacao, Posto } from '../../tipos'
import { publicarTroca, type TrocaPorPublicar } from '../../trocar/publicarTroca'
import { type CelulaDoDia, chaveDoDia, type PessoaNaCelula } from '../celulas'
import { ausenciaDeCadaDia } from '../rotulosDeAusencia'
import { PUBLIQUE_DE_NOVO, porComecar, turnoPublicado } from '../turno'
import type { Agenda } from '../useAgenda'
import type { AcaoNoDia, DireitosNaAgenda } from './acoesDaPessoaNoDia'
import { decidirFalta, desfazerFalta, type FaltaPedida, gravarFolga, lancarFalta, marcarPresenca } from './gravarNoDia'
import { devolverTurnos, saemTurnosPublicados, type TurnosTirados, tirarTurnos, turnosATirar } from './tirarDoDia'

export type ModoDoPainel =
  | { modo: 'lista' | 'lotar' }
  | { modo: 'avulso'; pessoa?: PessoaNaCelula }
  | { modo: 'falta'; pessoa: PessoaNaCelula; naoVeio: boolean }
  | { modo: 'troca' | 'remanejo' | 'editar' | 'transferir'; pessoa: PessoaNaCelula; lotacao: Lotacao }

/**
 * Each variant carries all its reversal needs, since by then the lotação is closed or the turnos
 * are deleted. `saemTurnos` stays a promise, awaited only if the undo is requested.
 */
type Desfazer =
  | { tipo: 'lotacao'; texto: string; nome: string; lotacao: Lotacao; saemTurnos: Promise<boolean> }
  | ({ tipo: 'turnos' } & TurnosTirados)

export function useAcoesDoDia(agenda: Agenda, posto: Posto, celula: CelulaDoDia, pode: DireitosNaAgenda) {
  const { escalas, ocorrencias, pessoaDe, hoje } = agenda
  const { data } = celula
  const navegar = useNavegar()
  const imprimir = useImpressaoDaEscala()
  const { gravar, gravando } = useGravacao()
  const [painel, setPainel] = useState<ModoDoPainel>({ modo: 'lista' })
  // There is room for one undo: a later removal replaces the earlier one, which can then no longer
  // be reverted from here.
  const [desfazer, setDesfazer] = useState<Desfazer | null>(null)
  const [porPublicar, setPorPublicar] = useState<TrocaPorPublicar | null>(null)

  // Inactive lotações are left out, so `lotacaoDe` finds nothing for someone whose only lotação
  // here has ended, and the actions that need one do nothing.
  const lotacoes = useMemo(
    () => escalas.filter(l => l.postoId === posto.id && l.status !== 'Inativo'),
    [escalas, posto.id],
  )
  const pendentes = useMemo(() => ausenciaDeCadaDia(ocorrencias.filter(o => o.aprovacao === 'pendente')), [ocorrencias])
  const lotacaoDe = ({ funcionarioId }: PessoaNaCelula) => lotacoes.find(l => l.funcionarioId === funcionarioId)
  // The clock is read when this is called, not when the panel renders, so a turno that has begun
  // while the panel stayed open no longer counts.
  const turnoSai = (pessoa: PessoaNaCelula) =>
    turnoPublicado(pessoa) && porComecar({ data, horario: pessoa.horario }, agoraEmMs())
  const faltaPendenteDe = ({ funcionarioId }: PessoaNaCelula) => pendentes.get(chaveDoDia(funcionarioId, data))

  /** Uma ausência muda o pagamento do dia: num mês fechado, pergunta-se antes. */
  const conferindoOMes = (pessoa: PessoaNaCelula, fazer: () => Promise<string>) => async () => {
    // Nothing runs until `gravar` calls the returned function. Refusing the question yields null
    // and `fazer` is not called.
    const ficha = pessoaDe.get(pessoa.funcionarioId)
    return (await confirmarSeMesFechado([data], ficha, pedirConfirmacao)) ? fazer() : null
  }

  async function tirarDoPosto({ nome }: PessoaNaCelula, lotacao: Lotacao) {
    const pergunta = {
      titulo: `Tirar ${nome} de ${posto.nome}?`,
      mensagem: 'A lotação é encerrada, e os turnos publicados para depois do último dia saem da escala.',
      confirmar: 'Tirar do posto',
    }
    const { funcionarioId } = lotacao
    const ultimoDia = await pedirUltimoDia({ ...pergunta, tom: 'perigo' }, funcionarioId, pessoaDe.get(funcionarioId))
    // Null reports that the user gave up; a completed removal returns a string instead. tirarDoDia
    // follows the same convention.
    if (!ultimoDia) return null
    // Started before the closing but not awaited, so the closing does not wait for this read. A
    // failed read resolves to false, which means the pending promise does not reject for that
    // reason.
    const saemTurnos = saemTurnosPublicados(funcionarioId, posto.id, ultimoDia)
    await encerrarLotacao(lotacao, escalas, pode.ajustarPonto, ultimoDia)
    setDesfazer({ tipo: 'lotacao', texto: `${nome} saiu de ${comPontoFinal(posto.nome)}`, nome, lotacao, saemTurnos })
    return ''
  }

  async function tirarDoDia({ funcionarioId, nome }: PessoaNaCelula) {
    // The ids are settled before the question, so the numbers shown are those of the very turnos
    // deleted afterwards. With three ids and `ficam` at 2, the message announces three leaving and
    // two past ones staying.
    const { ids, ficam } = await turnosATirar(celula, funcionarioId, hoje)
    const saem =
      ids.length > 1
        ? `Saem ${ids.length} turnos desta cobertura, deste dia em diante.`
        : `Sai o turno de ${diaBr(data)}.`
    const mensagem = ficam ? `${saem} ${pluralizar(ficam, 'turno já passado fica', 'turnos já passados ficam')}.` : saem
    if (
      !(await pedirConfirmacao({
        titulo: `Tirar ${nome} da escala?`,
        mensagem,
        tom: 'perigo',
        confirmar: 'Tirar da escala',
      }))
    )
      return null
    // The undo is stored only once the deletion has resolved; if it throws, the previous undo
    // entry remains.
    setDesfazer({ tipo: 'turnos', ...(await tirarTurnos(ids, nome, data)) })
    return ''
  }

  async function voltarAtras(feito: Desfazer) {
    try {
      if (feito.tipo === 'turnos') return await devolverTurnos(feito)
      await reabrirLotacao(feito.lotacao, escalas, posto)
      const volta = `${feito.nome} voltou para ${posto.nome}, com a mesma jornada.`
      // Reopening the lotação does not bring its published turnos back, so the reminder to publish
      // again is added when some had left.
      return (await feito.saemTurnos) ? `${volta} ${PUBLIQUE_DE_NOVO}` : volta
    } catch (erro) {
      // Rethrown with a prefix, so the user learns that it was the undo that failed, and why.
      throw new Error(`Não desfiz: ${motivoDoErro(erro)}`)
    }
  }

  function agir(acao: AcaoNoDia, pessoa: PessoaNaCelula, naoVeio = false) {
    const { funcionarioId, nome } = pessoa
    const lotacao = lotacaoDe(pessoa)
    // The key joins action and person, so the same action on two people, or two actions on one
    // person, are told apart.
    const gravarAto = (fazer: () => Promise<string | null>, oQueSeFazia?: string) =>
      gravar(fazer, oQueSeFazia, `${acao}:${funcionarioId}`)
    // Without a lotação the panel stays as it is, because these modes require one in ModoDoPainel.
    const abrir = (modo: 'troca' | 'remanejo' | 'editar' | 'transferir') => () =>
      lotacao && setPainel({ modo, pessoa, lotacao })
    const decidir = (aprovar: boolean) => () =>
      gravarAto(conferindoOMes(pessoa, () => decidirFalta(faltaPendenteDe(pessoa), pessoa, aprovar)))
    // Entries are functions so that building the table runs none of them; only the chosen one is
    // called at the end. The Record type makes a new AcaoNoDia fail to compile until it has an
    // entry here.
    const acoes: Record<AcaoNoDia, () => unknown> = {
      falta: () => setPainel({ modo: 'falta', pessoa, naoVeio }),
      cobrir: () => setPainel({ modo: 'avulso', pessoa }),
      trocar: abrir('troca'),
      remanejar: abrir('remanejo'),
      editar: abrir('editar'),
      transferir: abrir('transferir'),
      'aprovar-falta': decidir(true),
      'recusar-falta': decidir(false),
      'desfazer-falta': () =>
        gravarAto(
          conferindoOMes(pessoa, () => desfazerFalta(celula, pessoa)),
          'desfazer',
        ),
      'folga-no-dia': () => lotacao && gravarAto(() => gravarFolga(lotacao.id, nome, data, true, turnoSai(pessoa))),
      presente: () => gravarAto(() => marcarPresenca(celula, pessoa), 'marcar a presença'),
      'ajustar-ponto': () => navegar(`/app/funcionarios?ficha=${encodeURIComponent(funcionarioId)}&aba=frequencia`),
      'escala-do-mes': () =>
        imprimir(
          lotacao && pessoa.vinculo === 'clt'
            ? { tipo: 'pessoa', alvoId: lotacao.id }
            : { tipo: 'prestador', alvoId: funcionarioId },
          data.slice(0, 7),
        ),
      'tirar-do-posto': () => lotacao && gravarAto(() => tirarDoPosto(pessoa, lotacao)),
      'tirar-avulso': () => gravarAto(() => tirarDoDia(pessoa), 'tirar da escala'),
    }
    acoes[acao]()
  }

  return {
    painel,
    setPainel,
    gravando,
    lotacoes,
    lotacaoDe,
    faltaPendenteDe,
    agir,
    desfazer: desfazer && {
      texto: desfazer.texto,
      // The entry is cleared only after `gravar` gives a truthy result; otherwise the undo stays
      // on offer for another try.
      fazer: async () => (await gravar(() => voltarAtras(desfazer))) && setDesfazer(null),
    },
    // Plantões accumulate while the other fields come from the latest troca: two waiting plus one
    // new make three, under the new text.
    deixarPorPublicar: (troca: TrocaPorPublicar) =>
      setPorPublicar(antes => ({ ...troca, plantoes: [...(antes?.plantoes ?? []), ...troca.plantoes] })),
    porPublicar: porPublicar && {
      texto: porPublicar.texto,
      // All accumulated plantões go out in one call, and the list is emptied only if that
      // succeeds.
      fazer: async () =>
        (await gravar(() => publicarTroca(posto, porPublicar.plantoes, agenda), 'publicar')) && setPorPublicar(null),
    },
    retirarFolga: (lotacao: Lotacao, nome: string) =>
      gravar(() => gravarFolga(lotacao.id, nome, data, false), '', `retirar-folga:${lotacao.id}`),
    async lancar(pessoa: PessoaNaCelula, falta: FaltaPedida) {
      // Once the falta is recorded, the panel moves on to the avulso mode for the same person, the
      // same place the `cobrir` action leads to.
      if (await gravar(conferindoOMes(pessoa, () => lancarFalta(celula, pessoa, falta))))
        setPainel({ modo: 'avulso', pessoa })
    },
  }
}

export type AcoesDoDia = ReturnType<typeof useAcoesDoDia>
