/*
 * Works out which further days should receive the same swap as days already adjusted in the
 * allocation form. The form's days are narrowed to the repeatable ones and then to the origins,
 * which go to planoDaRepeticao together with absences, holidays and the expected leaving date. The
 * user's choices live in one state object, while the plan is derived from them again on each
 * render. The caller gets the plan to show and, in dias, the new days to add to the allocation.
 */
import { useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { feriadosDoAno } from '@/data/calendario/feriados'
import { novoDocumento } from '@/data/leituras/referencias'
import { ausenciasParaEscalar, type FeriasConferidas } from '../conferir/ausencias'
import { diasAjustadosValidos, folgaNoFeriado } from '../jornada/escala'
import type { DiaAjustado, Lotacao } from '../tipos'
import type { Cadastros } from './cadastros'
import { type PedidoDeRepeticao, planoDaRepeticao, trocadosAgora } from './repeticao'

type Escolhas = Required<Pick<PedidoDeRepeticao, 'modo' | 'semanas' | 'ate' | 'feriado'>> & {
  ligada: boolean
  /** Os dias trocados que a pessoa marcou ou desmarcou, ao contrário de como vinham. */
  invertidos: readonly Dia[]
  /** Os dias do plano que a pessoa desmarcou. */
  desmarcados: readonly Dia[]
}

interface Ausencias {
  ferias: readonly FeriasConferidas[]
  ocorrencias: Parameters<typeof ausenciasParaEscalar>[1]
}

const MESES_DE_INICIO = 3

/** `lotacao` é como está no formulário, ainda sem os dias repetidos; `aberta`, como estava ao abrir a janela. */
export function useRepeticao(
  lotacao: Lotacao,
  aberta: Pick<Lotacao, 'diasAjustados'>,
  cadastros: Cadastros,
  ausencias: Ausencias,
  hoje: Dia,
) {
  // The initializer runs once per mount, so the id survives re-renders and the days created here
  // share one serie.
  const [serie] = useState(() => novoDocumento('escalas').id)
  const [escolhas, setEscolhas] = useState<Escolhas>({
    ligada: false,
    modo: 'semanas',
    semanas: 2,
    ate: somarMeses(hoje, MESES_DE_INICIO),
    feriado: 'pular',
    invertidos: [],
    desmarcados: [],
  })
  const { funcionarioId, escalaZerada, tipoJornada } = lotacao
  const { config } = useParametrosDP()
  const posto = cadastros.postoDe(lotacao.postoId)
  const feriados = useMemo(() => {
    // Two years are loaded because a repetition can cross December: with hoje in 2026 the map
    // holds 2026 and 2027, and a later date finds no holiday.
    const ano = Number(hoje.slice(0, 4))
    const calendario = calendarioDoPosto(posto, config)
    return new Map([ano, ano + 1].flatMap(doAno => [...feriadosDoAno(doAno, calendario)]))
  }, [posto, config, hoje])

  const diasAjustados = diasAjustadosValidos(lotacao.diasAjustados)
  // Days that already carry a serie, as the ones built below do, are left out so that a repetition
  // does not become the origin of another.
  const repetiveis = diasAjustados.filter(dia => dia.data >= hoje && !dia.serie)
  const deAgora = trocadosAgora(repetiveis, aberta.diasAjustados)
  // Acts as an exclusive or: a day in deAgora is an origin until the user inverts it, and any
  // other repeatable day becomes one only when inverted. The first includes compares objects, so
  // trocadosAgora has to hand back the same ones.
  const origens = repetiveis.filter(dia => deAgora.includes(dia) !== escolhas.invertidos.includes(dia.data))
  const { ausenciaNoDia, cuidadoNoDia } = ausenciasParaEscalar(ausencias.ferias, ausencias.ocorrencias)
  const descansa = folgaNoFeriado(tipoJornada, posto?.fechaNoFeriado)
  const plano =
    escolhas.ligada && repetiveis.length
      ? planoDaRepeticao({
          ...escolhas,
          hoje,
          diasAjustados,
          escalaZerada,
          padrao: lotacao,
          origens,
          saidaPrevista: dataDaSaida(cadastros.pessoaDe(funcionarioId) ?? {}),
          ausenciaNoDia: dia => ausenciaNoDia(funcionarioId, dia),
          cuidadoNoDia: (dia, trabalha) => (trabalha ? cuidadoNoDia(funcionarioId, dia) : null),
          feriadoNoDia: dia => (feriados.has(dia) ? { nome: feriados.get(dia)!, descansa } : null),
        })
      : null
  // With no plan this is an empty list. Days the user unticked stay in plano.itens, so they can
  // still be shown and ticked again.
  const dias = (plano?.itens ?? [])
    .filter(({ estado, data }) => estado === 'cria' && !escolhas.desmarcados.includes(data))
    .map(({ data, trabalha }): DiaAjustado => ({ data, trabalha, serie }))
  const mudar = (mudanca: Partial<Escolhas>) => setEscolhas(atuais => ({ ...atuais, ...mudanca }))
  return { escolhas, mudar, repetiveis, origens, plano, serie, dias }
}

export type Repeticao = ReturnType<typeof useRepeticao>
