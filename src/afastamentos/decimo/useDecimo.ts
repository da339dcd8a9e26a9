/*
 * Gathers everything needed to show the year's 13º and joins it into one `conta`. The employee
 * list decides whose figures are requested from the server, which returns them in batches.
 * Holidays, terminations, closings and legal parameters are read separately and combined with
 * those figures in `itensDoDecimo`. A change in these readings rebuilds the items without asking
 * the server again; a new year, a different set of people or `recalcular` starts a new round.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { compararTexto } from '@/data/texto/basico'
import type { Acompanhamento } from '@/data/trabalho/emFatias'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { filtrosDasRescisoes } from '@/folha/calculo/registrosDaFolha'
import { PESSOAS_POR_APURACAO } from '@/folha/decimo/decimoFechado'
import { useEmpresa } from '@/sessao/empresa'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type ApuracaoDoDecimo, fichaNoAno, temDecimoNoAno } from './apuracao'
import { itensDoDecimo } from './itensDoDecimo'
import { useDecimosFechados } from './useDecimosFechados'

const apurarDecimo = noServidor<typeof import('./servidor/apurarDecimo.funcao')>('apurarDecimo')

/**
 * Batches run one after another, with progress reported before each. If the batch size were 20, 45
 * people would report 0, 20 and 40 of 45. An empty list makes no call and returns an empty map.
 */
async function apurarTodos(ano: number, ids: string[], { sinal, aoAvancar }: Required<Acompanhamento>) {
  const porPessoa = new Map<string, ApuracaoDoDecimo>()
  for (let feitos = 0; feitos < ids.length; feitos += PESSOAS_POR_APURACAO) {
    aoAvancar({ feitos, total: ids.length })
    const fatia = await apurarDecimo({ ano, pessoas: ids.slice(feitos, feitos + PESSOAS_POR_APURACAO) })
    // Checked after each wait, so a cancelled round stops before using its answer or requesting
    // the next batch.
    sinal.throwIfAborted()
    for (const apuracao of fatia) porPessoa.set(apuracao.funcionarioId, apuracao)
  }
  return porPessoa
}

/** Apura de novo quando muda o ano ou quem está na lista, e quando se pede. */
function useApuracoes(ano: number, fichas: readonly Funcionario[] | null) {
  const { andamento, rodar } = useTrabalhoLongo()
  const [vez, setVez] = useState(0)
  const [lido, setLido] = useState<{ chave: string; porPessoa?: Map<string, ApuracaoDoDecimo>; falha?: unknown }>()
  // Sorting and joining the ids gives a text that stays equal while the people are the same,
  // whatever their order. A new array, or an edited record with the same id, therefore doesn't
  // trigger another round.
  const ids = useMemo(
    () =>
      fichas
        ?.map(({ id }) => id)
        .sort()
        .join(' '),
    [fichas],
  )
  // `vez` is part of the key so that `recalcular` starts a round even when the year and the people
  // haven't changed.
  const chave = `${ano} ${vez} ${ids}`
  useEffect(() => {
    // Undefined means the employee list is still loading, which differs from a loaded list with
    // nobody in it.
    if (ids === undefined) return
    // Splitting an empty text would give one blank id, so an empty list is passed as an empty
    // array. When the work resolves with nothing, the stored result is left alone.
    rodar(acompanhamento => apurarTodos(ano, ids ? ids.split(' ') : [], acompanhamento)).then(
      porPessoa => porPessoa && setLido({ chave, porPessoa }),
      falha => setLido({ chave, falha }),
    )
  }, [ano, ids, chave, rodar])
  // A result counts only for the key that produced it. As soon as the year or the list changes,
  // the old figures and the old failure disappear, even before the new ones arrive.
  const { porPessoa, falha } = lido?.chave === chave ? lido : {}
  return { porPessoa, falha, andamento, recalcular: () => setVez(n => n + 1) }
}

const SEM_INTERNET = 'Sem internet não dá para calcular o 13º: ele aparece quando a conexão voltar.'

/** O 13º de quem está na empresa escolhida. `conta` só vem inteira: meia leitura pagaria errado. */
export function useDecimo(ano: number) {
  const { pertenceEmpresa } = useEmpresa()
  const baseLegal = useFonteDaBase()
  const temServidor = useTemServidor()
  const parametros = useParametrosDP()
  const quadro = useColecaoConferida('funcionarios')
  // Holidays belong to the year in which they start: one from 20 December to January counts for
  // the first year only.
  const ferias = useColecaoConferida(
    'ferias',
    onde('inicio', '>=', `${ano}-01-01`),
    onde('inicio', '<=', `${ano}-12-31`),
  )
  const rescisoes = useColecaoConferida(
    'rescisoes',
    ...filtrosDasRescisoes(`${ano}-01`, `${ano}-12`).map(filtro => onde(...filtro)),
  )
  const fechamentos = useDecimosFechados(ano)
  const fichas = useMemo(
    () =>
      quadro.carregando
        ? null
        : quadro.data
            .filter(ficha => {
              const { empresaId } = fichaNoAno(ficha, ano)
              // People with no company on their record are kept, so that the closing page can
              // report that they enter no closing.
              return temDecimoNoAno(ficha, ano) && (!empresaId || pertenceEmpresa(empresaId))
            })
            .sort((a, b) => compararTexto(a.nome, b.nome)),
    [quadro.carregando, quadro.data, ano, pertenceEmpresa],
  )
  const { porPessoa, falha, andamento, recalcular } = useApuracoes(ano, fichas)

  const leituras = [quadro, ferias, fechamentos, rescisoes]
  const lendo = parametros.carregando || leituras.some(({ carregando }) => carregando)
  const naoLeu = leituras.find(uma => uma.erro)?.erro ?? falha
  // Lack of access comes first, then a failed reading or calculation, then a problem with the
  // parameters. Being offline is an error only while something is missing: figures already loaded
  // stay on screen.
  const erro =
    leituras.find(({ semAcesso }) => semAcesso)?.semAcesso ??
    (naoLeu ? `Não consegui calcular o 13º (${motivoDoErro(naoLeu)}).` : parametros.erro) ??
    (!temServidor && (lendo || !porPessoa) ? SEM_INTERNET : null)

  const conta = useMemo(() => {
    if (erro || lendo || !fichas || !porPessoa) return null
    const doAno = {
      ano,
      fechamentos: fechamentos.data,
      ferias: ferias.data,
      quadro: quadro.data,
      rescisoes: rescisoes.data,
    }
    // Follows the name order of `fichas` and leaves out people the server returned nothing for.
    // `func` is written last, so the record read here prevails over a field of that name in the
    // result.
    const pessoas = fichas.flatMap(func => (porPessoa.has(func.id) ? { ...porPessoa.get(func.id)!, func } : []))
    return { ...doAno, baseLegal, config: parametros.config, itens: itensDoDecimo(pessoas, doAno, baseLegal) }
  }, [
    erro,
    lendo,
    fichas,
    porPessoa,
    ano,
    fechamentos.data,
    ferias.data,
    quadro.data,
    rescisoes.data,
    baseLegal,
    parametros.config,
  ])
  return { conta, erro, andamento, recalcular }
}

export type ContaDoDecimo = NonNullable<ReturnType<typeof useDecimo>['conta']>
