/*
 * Holds an employee's ficha while it is being edited and saves it. What is stored arrives live and
 * is turned into form values; the draft keeps only what the person touched and is laid over them
 * on every render, so untouched fields follow a colleague's edits. Comparing the two gives the
 * changed fields, which drive the date questions, the checks and what is sent. `salvar` checks
 * everything first, then hands the parts to `gravarPartes` and clears from the draft only those
 * that were saved. The draft carries the id of its ficha, so it cannot leak into another.
 */
import { useMemo, useState } from 'react'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import type { EstadoDaLeitura } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { avisoDeQuemAindaCobreORenovado } from '@/escalas/agenda/cobrir/quemAindaCobre'
import { JA_ESTA_NO_POSTO, jaEstaNoPosto, lotacaoAtivaDaPessoa, lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { pedemOutraPublicacao } from '@/escalas/lotar/camposDoLote'
import { useConferenciaDaLotacao } from '@/escalas/lotar/useConferenciaDaLotacao'
import { corrigeOPonto } from '@/ponto/frequencia/acessoDaFrequencia'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { descartarRascunhoDaMudanca } from '../esocial/descartarRascunhoDaMudanca'
import { useParametrosDP } from '../parametros'
import { ajustesNaData } from '../parametros/ajustesNaData'
import type { Funcionario, ValeTransporteDaFicha } from '../tipos'
import type { RascunhoDoEsocial } from './blocoEsocial'
import { conferirFicha, type FaltaNaFicha } from './conferirFicha'
import { diaDaContratacao } from './contratacao'
import { direitosNaFicha } from './direitos'
import { fichaParaGravar } from './fichaParaGravar'
import {
  abrirLotacao,
  abrirNoFormulario,
  camposParaGravar,
  comOIntervaloDoTurno,
  lotacaoComoFica,
  lotacaoParaGravar,
  mesmoValor,
} from './formulario'
import { type FichaSalva, gravarPartes, type ParteDaFicha } from './salvarFicha'
import type { ChaveDaAba, FichaAberta, FormularioDaFicha, FormularioDaLotacao } from './tipos'
import { useDesdeQuandoDaFicha } from './useDesdeQuandoDaFicha'
import { useEscalaDoPosto } from './useEscalaDoPosto'
import { useLotacoesDaFicha } from './useLotacoesDaFicha'
import { useMudancaDoContrato } from './useMudancaDoContrato'

/** Só o que a pessoa mudou; o resto do formulário é o registro, como está guardado agora. */
interface Rascunho {
  /** De que ficha é. */
  de: string | null
  /** A ficha guardada quando se começou a mudá-la. */
  sobre: Funcionario | null
  /**
   * A key present here wins over the stored value, even if that changes meanwhile; an absent one
   * follows it.
   */
  form: Partial<FormularioDaFicha>
  lotacao: Partial<FormularioDaLotacao>
  /**
   * Null while untouched. Otherwise it is the whole vale, which replaces the stored one instead of
   * being merged with it.
   */
  vale: ValeTransporteDaFicha | null
  foto: Blob | null
  erros: FichaAberta['erros']
}

/**
 * Leaves out `de`, so whoever starts an empty draft has to say whose it is.
 */
const SEM_MUDANCAS: Omit<Rascunho, 'de'> = { sobre: null, form: {}, lotacao: {}, vale: null, foto: null, erros: {} }
const ESCALA_SEM_COPIA = 'Este aparelho ainda não leu a escala desta pessoa: ela só se muda com conexão.'
const SEM_VALE: ValeTransporteDaFicha = {}

/** Os campos em que o rascunho difere do que está guardado. */
const queMudaram = <F extends object>(rascunho: Partial<F>, guardado: F): (keyof F)[] =>
  (Object.keys(rascunho) as (keyof F)[]).filter(campo => !mesmoValor(rascunho[campo], guardado[campo]))

/** O bloco do eSocial se junta campo a campo; o resto do rascunho fica por cima do que está guardado. */
const comRascunho = (base: FormularioDaFicha, rascunho: Partial<FormularioDaFicha>): FormularioDaFicha => ({
  ...base,
  ...rascunho,
  ...(rascunho.esocial && { esocial: { ...base.esocial, ...rascunho.esocial } }),
})

/**
 * Reduces a whole eSocial block to the keys that differ. With {a: 1, b: 2} on screen, receiving
 * {a: 1, b: 3} keeps just b, so a goes on following the stored ficha. A key missing from `novo`
 * counts as unchanged.
 */
const soOsMexidos = (novo: RascunhoDoEsocial, atual: RascunhoDoEsocial): RascunhoDoEsocial =>
  Object.fromEntries(queMudaram({ ...atual, ...novo }, atual).map(campo => [campo, novo[campo]]))

/** O rascunho sem o que acabou de ser salvo; o que se digitou enquanto salvava fica. */
const semOsSalvos = <F extends object>(rascunho: Partial<F>, salvo: Partial<F>): Partial<F> =>
  Object.fromEntries(
    Object.entries(rascunho).filter(([campo, valor]) => !mesmoValor(valor, salvo[campo as keyof F])),
  ) as Partial<F>

/** O erro de um campo vale até se mexer nele. */
const semOsDe = (mudanca: object, erros: FichaAberta['erros']): FichaAberta['erros'] =>
  Object.fromEntries(Object.entries(erros).filter(([campo]) => !(campo.split('.')[0]! in mudanca)))

export type FichaNaTela =
  | { estado: 'carregando' }
  | { estado: 'nao-existe' }
  | { estado: 'sem-copia' }
  | { estado: 'erro'; erro: Error }
  | {
      estado: 'aberta'
      ficha: FichaAberta
      alterada: boolean
      salvando: boolean
      /** Os colegas do posto escolhido, de que depende a escala proposta. */
      leituraDoPosto: EstadoDaLeitura
      descartar: () => void
      /** A primeira falta, quando não dá para salvar, ou o que aconteceu a cada parte. */
      salvar: () => Promise<FaltaNaFicha | FichaSalva>
    }

/** A ficha aberta na tela. `id` nulo é de quem ainda vai ser cadastrado. */
export function useFicha(id: string | null, irParaAba: (aba: ChaveDaAba) => void): FichaNaTela {
  const { ator } = useAuth()
  const notify = useToast()
  const { empresaDoQueComeca } = useEmpresa()
  const pode = useMemo(() => direitosNaFicha(ator, id === null), [ator, id])
  // The rights choose the collection: without `lerTudo`, the ficha comes from the team board's
  // collection.
  const registro = useDoc(pode.lerTudo ? 'funcionarios' : 'funcionarios_quadro', id)
  const daPessoa = useLotacoesDaFicha(id)
  const { data: empresas } = useCollection('empresas')
  const { data: postos } = useCollection('postos')
  const { config: guardados, carregando: esperandoParametros, erro: erroDosParametros } = useParametrosDP()
  const config = useMemo(() => ajustesNaData(guardados, hoje()), [guardados])
  const [guardado, setRascunho] = useState<Rascunho>({ de: id, ...SEM_MUDANCAS })
  const [salvando, setSalvando] = useState(false)

  // When `id` changes, the old draft stops counting in this same render, with no effect needed to
  // clear it.
  const rascunho = guardado.de === id ? guardado : { de: id, ...SEM_MUDANCAS }
  // Works on the latest state, so several changes made before a render add up. It reads
  // `guardada`, declared further down, and so must not be called before that line has run.
  const mudarRascunho = (mudar: (atual: Rascunho) => Partial<Rascunho>) =>
    setRascunho(atual => {
      const deste = atual.de === id ? atual : { de: id, ...SEM_MUDANCAS }
      // `sobre` is fixed at the first change and kept after that; `salvar` passes it on as the
      // ficha the edits started from.
      return { ...deste, sobre: deste.sobre ?? guardada, ...mudar(deste) }
    })

  const guardada = registro.data
  const base = useMemo(
    () => abrirNoFormulario(guardada, config.cargos, empresaDoQueComeca),
    [guardada, config.cargos, empresaDoQueComeca],
  )
  const lotacaoGuardada = id ? lotacaoAtivaDaPessoa(daPessoa.data, id) : undefined
  const baseDaLotacao = useMemo(() => abrirLotacao(lotacaoGuardada, config), [lotacaoGuardada, config])

  const form = comRascunho(base.form, rascunho.form)
  const postoDe = (postoId: string | undefined) => postos.find(({ id }) => id === postoId)
  // A proposal is wanted only by someone without a lotação who has picked a posto. Otherwise the
  // hook still runs, as hooks must, but gets no posto and proposes nothing.
  const doPosto = useEscalaDoPosto(lotacaoGuardada ? undefined : postoDe(rascunho.lotacao.postoId), rascunho.lotacao)
  // Later layers win: what is stored or standard, then what the posto suggests, then what the
  // person chose.
  const daLotacao = { ...baseDaLotacao, ...doPosto.sugerida, ...rascunho.lotacao }
  const digitouOIntervalo = rascunho.lotacao.intervaloMin !== undefined
  // An interval the person typed stays as typed; otherwise it is worked out again from the shift.
  const lotacao = digitouOIntervalo ? daLotacao : comOIntervaloDoTurno(daLotacao, lotacaoGuardada)
  const { intervaloMin } = lotacao
  // With a stored lotação, the interval counts even when nobody typed it: new hours may have
  // changed it, and it must be saved with them. Without one, a worked-out interval alone would
  // make an untouched escala look edited.
  const mudaramNaLotacao = queMudaram({ ...rascunho.lotacao, ...(lotacaoGuardada && { intervaloMin }) }, baseDaLotacao)
  const posto = postoDe(lotacao.postoId)
  // The draft holds only part of the eSocial block, so the merged block is what gets compared. A
  // field put back to its stored value no longer counts as changed.
  const mudaram = queMudaram({ ...rascunho.form, esocial: form.esocial }, base.form)
  // Looked for only when `vinculo` changed. When there is a date, it is also passed on to the
  // escala check, the contract change and the date questions.
  const contratadaEm = mudaram.includes('vinculo') ? diaDaContratacao(guardada, form) : null
  const conferencia = useConferenciaDaLotacao({
    funcionarioId: id ?? '',
    pessoa: form,
    antes: lotacaoGuardada,
    depois: mudaramNaLotacao.length ? lotacaoComoFica(lotacao, lotacaoGuardada) : null,
    lotacoes: daPessoa.data,
    nomeDoPosto: postoId => postoDe(postoId)?.nome,
    contexto: { postoId: posto?.id, postoNome: posto?.nome, clienteId: posto?.clienteId },
    desde: contratadaEm,
  })
  const valeGuardado = guardada?.valeTransporte ?? SEM_VALE
  // Choosing a vale and then going back to the stored one is no change.
  const mudouOVale = rascunho.vale !== null && !mesmoValor(rascunho.vale, valeGuardado)
  const semErroEm = (campo: string) => mudarRascunho(({ erros }) => ({ erros: { ...erros, [campo]: undefined } }))
  const mudancaDoContrato = useMudancaDoContrato(
    guardada,
    rascunho.form,
    contratadaEm ? { dia: contratadaEm, form } : null,
  )
  // Gets just the changed fields, already in the form in which they are saved. The vale is added
  // by hand because it lives outside the form.
  const desdeQuando = useDesdeQuandoDaFicha(
    guardada,
    { ...camposParaGravar(form, mudaram), ...(mudouOVale && { valeTransporte: rascunho.vale }) },
    mudancaDoContrato,
    contratadaEm,
    semErroEm,
  )

  // Sem a lotação lida, salvar a escala daria à pessoa uma segunda; sem os ajustes, valeriam os de fábrica.
  const erro = registro.erro ?? daPessoa.erro ?? (erroDosParametros ? new Error(erroDosParametros) : null)
  // The early returns start after the last hook: React needs the same hooks, in the same order, on
  // every render.
  if (erro) return { estado: 'erro', erro }
  // O salário do cargo e o intervalo padrão entram ao abrir: antes dos ajustes, pareceriam mudanças da pessoa.
  if (registro.carregando || daPessoa.carregando || esperandoParametros) return { estado: 'carregando' }
  if (id && !guardada) return { estado: registro.semCopia ? 'sem-copia' : 'nao-existe' }

  const salarioDoCargo = base.salarioDoCargo && !mudaram.includes('salario')

  const ficha: FichaAberta = {
    id,
    guardada,
    form,
    mudar: mudanca =>
      mudarRascunho(atual => {
        // The form is rebuilt from the state at this moment, not taken from the render, so an
        // answer that arrives late does not undo what was typed meanwhile.
        const form = comRascunho(base.form, atual.form)
        const nova = typeof mudanca === 'function' ? mudanca(form) : mudanca
        // Adds to the eSocial fields touched before. It is spread last on return, so that it
        // replaces the full block that came in `nova`.
        const esocial = nova.esocial && {
          esocial: { ...atual.form.esocial, ...soOsMexidos(nova.esocial, form.esocial ?? {}) },
        }
        return { form: { ...atual.form, ...nova, ...esocial }, erros: semOsDe(nova, atual.erros) }
      }),
    lotacao,
    mudarLotacao: mudanca =>
      mudarRascunho(atual => ({
        lotacao: { ...atual.lotacao, ...mudanca },
        erros: semOsDe(mudanca, atual.erros),
      })),
    salarioDoCargo,
    lotacaoGuardada,
    lotacoes: daPessoa.data,
    conferencia,
    mudancaDoContrato: {
      ...mudancaDoContrato,
      // The date answers live in their own hook, while the error shown for them is in the draft;
      // answering has to touch both.
      responder(respostas) {
        mudancaDoContrato.responder(respostas)
        semErroEm('mudancaDoContrato')
      },
    },
    desdeQuando: desdeQuando.partes,
    contratadaEm,
    postoAoAbrir: baseDaLotacao.postoId,
    vale: rascunho.vale ?? valeGuardado,
    mudarVale: vale => mudarRascunho(() => ({ vale })),
    // Leaves the draft alone. The notice comes only after the write succeeds; a failure goes to
    // the caller, as does the attempt to use it on someone not yet registered.
    async gravarAgora(mudanca, aviso) {
      if (!id) throw new Error('Salve o colaborador primeiro.')
      await gravarEdicao('funcionarios', id, { ...guardada }, mudanca)
      notify(aviso)
    },
    fotoNova: rascunho.foto,
    trocarFoto: foto => mudarRascunho(() => ({ foto })),
    parametros: config,
    empresas,
    postos,
    erros: rascunho.erros,
    irParaAba,
    pode,
  }

  function recomecarDatas() {
    mudancaDoContrato.recomecar()
    desdeQuando.recomecar()
  }

  function porQueNaoMudaAEscala(): string | null | undefined {
    if (daPessoa.semCopia && mudaramNaLotacao.length) return ESCALA_SEM_COPIA
    const { postoId } = lotacao
    // Asked only when the posto changed: the list includes the current lotação, which already is
    // at the current posto.
    if (postoId && mudaramNaLotacao.includes('postoId') && jaEstaNoPosto({ postoId }, daPessoa.data))
      return JA_ESTA_NO_POSTO
    return conferencia.impedimento
  }

  // Collects the faults of the ficha, the contract and the dates before writing anything; a single
  // one stops the save. The ones tied to a field go to the draft's errors, and the first is
  // returned.
  async function salvar() {
    const { faltas, esocial } = conferirFicha({
      form,
      esocial: rascunho.form.esocial,
      guardada,
      lotacao: mudaramNaLotacao.length ? lotacao : null,
      jornadas: [lotacao, ...daPessoa.data.filter(outra => outra.id !== lotacaoGuardada?.id && lotacaoEmVigor(outra))],
      impedimentoDaEscala: porQueNaoMudaAEscala(),
      mudaram,
      pode,
    })
    const doContrato = mudancaDoContrato.conferir()
    if (!doContrato.ok) faltas.push({ mensagem: doContrato.erro, aba: 'contrato', campo: 'mudancaDoContrato' })
    faltas.push(...desdeQuando.faltas())
    // A refused contract has already added a fault, so `faltas[0]` exists inside this block.
    // Testing `ok` again lets TypeScript accept `doContrato.lista` further down.
    if (faltas[0] || !doContrato.ok) {
      // Replaces the earlier errors altogether; a fault without `campo` is not shown next to any
      // field.
      mudarRascunho(() => ({
        erros: porCampo(faltas.flatMap(({ campo, mensagem: texto }) => (campo ? [{ campo, texto }] : []))),
      }))
      return faltas[0]!
    }
    const daFicha = fichaParaGravar({
      nova: id === null,
      form,
      mudaram,
      salarioDoCargo,
      vale: ficha.vale,
      mudouOVale,
      esocial,
      vigencias: doContrato.lista,
      quem: ator?.uid ?? '',
      em: agoraEmISO(),
    })
    setSalvando(true)
    // A part that fails comes back in `falhas` instead of being thrown, so the steps below run
    // after a partial save too. Parts sent as null are skipped.
    const resultado = await gravarPartes({
      id,
      ficha: Object.keys(daFicha).length ? daFicha : null,
      desde: desdeQuando.datas(),
      // A lista das mudanças do contrato parte sempre da que está guardada agora.
      aoAbrir: guardada && { ...rascunho.sobre, vigenciasContratuais: guardada.vigenciasContratuais },
      vistos: guardada ?? undefined,
      lotacao: mudaramNaLotacao.length
        ? {
            id: lotacaoGuardada?.id ?? null,
            dados: {
              ...lotacaoParaGravar(lotacao, lotacaoGuardada ? mudaramNaLotacao : undefined),
              // O nome da pessoa, depois, segue a ficha no servidor. O do posto vai com ele: um colega pode tê-la passado a outro.
              ...(!lotacaoGuardada && { funcionarioNome: form.nome.trim() }),
              ...((!lotacaoGuardada || mudaramNaLotacao.includes('postoId')) && { postoNome: posto?.nome ?? '' }),
            },
            opcoes: {
              troca: conferencia.troca,
              escalas: daPessoa.data,
              podeGravarPeriodo: !!ator && corrigeOPonto(ator),
              admissao: form.admissao,
            },
          }
        : null,
      foto: rascunho.foto,
    })
    setSalvando(false)
    const salvou = (parte: ParteDaFicha) => resultado.salvas.includes(parte)
    // Only a saved part has its questions reset; one that failed keeps its answers for the next
    // attempt.
    if (salvou('lotacao')) conferencia.recomecar()
    if (salvou('ficha')) recomecarDatas()
    if (salvou('ficha') && id && doContrato.anulada) void descartarRascunhoDaMudanca(id, doContrato.anulada, notify)
    // Not awaited: the result of the save does not wait for this notice.
    if (salvou('ficha') && guardada)
      void avisoDeQuemAindaCobreORenovado(guardada, { ...form, id: guardada.id }).then(aviso => {
        if (aviso) notify(`Atenção: ${aviso}`, 'error')
      })
    // `atual` may hold more than `rascunho`, the draft as it was when saving began. If 'Ana' was
    // sent and 'Ana Lima' typed meanwhile, 'Ana Lima' stays as a change. Someone just registered
    // has an id now, and what failed waits in a draft under that id. With `sobre` back to null,
    // the next change starts from the ficha as stored then.
    setRascunho(atual => ({
      de: resultado.id,
      sobre: salvou('ficha') ? null : atual.sobre,
      form: salvou('ficha') ? semOsSalvos(atual.form, rascunho.form) : atual.form,
      vale: salvou('ficha') && atual.vale === rascunho.vale ? null : atual.vale,
      lotacao: salvou('lotacao') ? semOsSalvos(atual.lotacao, rascunho.lotacao) : atual.lotacao,
      foto: salvou('foto') && atual.foto === rascunho.foto ? null : atual.foto,
      erros: {},
    }))
    // Concerns only someone who already had a lotação; a first one has no earlier days to move
    // from. It is reported only if the escala was really saved.
    const mudouDeDias = lotacaoGuardada && pedemOutraPublicacao(lotacaoParaGravar(lotacao, mudaramNaLotacao))
    return { ...resultado, ...(mudouDeDias && salvou('lotacao') && { publicar: true }) }
  }

  return {
    estado: 'aberta',
    ficha,
    alterada: mudaram.length > 0 || mudaramNaLotacao.length > 0 || mudouOVale || rascunho.foto !== null,
    salvando,
    leituraDoPosto: doPosto.leitura,
    // The dates of the escala and of the contract are kept outside the draft, so emptying it alone
    // would leave old answers behind.
    descartar() {
      setRascunho({ de: id, ...SEM_MUDANCAS })
      conferencia.recomecar()
      recomecarDatas()
    },
    salvar,
  }
}
