/*
 * Works out which changes to the contract and the benefits need a starting date, what date was
 * answered and whether it is acceptable. The screen shows `partes` and answers through them; on
 * saving, the caller asks `faltas` first and only then takes `datas`. Answers are kept in state
 * next to the id of their ficha. While there are differences in `mudancaDoContrato`, its answer
 * stands for the contract too.
 */
import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import type { DadosCrus } from '@nuvem/comum/valores'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { erroDoDesdeQuando, type RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import type { Funcionario } from '../tipos'
import type { FaltaNaFicha } from './conferirFicha'
import {
  dataDaResposta,
  desdeQuandoDaParte,
  erroDeVoltarADiaria,
  erroDoDiaPorVir,
  type MudancaComPassado,
  mudancasComPassado,
  type ParteComPassado,
} from './mudancasComPassado'
import type { MudancaEmCurso } from './useMudancaDoContrato'

/** O que mudou numa parte da ficha de que se lê o passado, e desde quando a pessoa diz que vale. */
export interface DesdeQuandoDaParte {
  mudancas: readonly MudancaComPassado[]
  resposta: RespostaDesdeQuando
  responder: (resposta: RespostaDesdeQuando) => void
}

/**
 * The same key is used to report an error and, through `aoResponder`, to clear it, so both sides
 * must read it from here.
 */
const CAMPO_DO_ERRO = { contrato: 'mudancaDoContrato', beneficios: 'mudancaDosBeneficios' } as const
const PARTES = ['contrato', 'beneficios'] as const

/**
 * O salário, o cargo e a jornada pedem a sua própria data, que serve também ao que mudou com eles no contrato. De quem recebia por
 * diária nada se pergunta: tudo vale desde a contratação.
 */
export function useDesdeQuandoDaFicha(
  guardada: Funcionario | null,
  novos: DadosCrus,
  { diferencas, respostas }: MudancaEmCurso,
  contratadaEm: Dia | null,
  aoResponder: (campoDoErro: string) => void,
) {
  const [dadas, setDadas] = useState<Partial<Record<ParteComPassado, RespostaDesdeQuando>> & { de?: string }>({})
  // Someone not yet registered has no past to date, and a new contract dates everything itself, so
  // in both cases there is nothing to ask.
  const comPassado = guardada && !contratadaEm ? mudancasComPassado(guardada, novos) : { contrato: [], beneficios: [] }
  // Answers given for another ficha count as none. The next `responder` spreads `destas`, which
  // also drops them from the state.
  const destas = dadas.de === guardada?.id ? dadas : {}
  const temADoSalario = (parte: ParteComPassado) => parte === 'contrato' && diferencas.length > 0
  const respostaDe = (parte: ParteComPassado): RespostaDesdeQuando => {
    if (temADoSalario(parte)) return respostas.correcao ? SEMPRE : respostas.aPartirDe
    // Until the person answers, the value is worked out from the stored ficha and the changes at
    // hand.
    return destas[parte] ?? desdeQuandoDaParte(guardada ?? {}, comPassado[parte])
  }
  const daParte = (parte: ParteComPassado): DesdeQuandoDaParte => ({
    mudancas: comPassado[parte],
    resposta: respostaDe(parte),
    responder(resposta) {
      setDadas({ ...destas, [parte]: resposta, de: guardada?.id })
      aoResponder(CAMPO_DO_ERRO[parte])
    },
  })
  const perguntadas = PARTES.filter(parte => comPassado[parte].length)

  return {
    partes: { contrato: daParte('contrato'), beneficios: daParte('beneficios') },
    faltas: (): FaltaNaFicha[] =>
      perguntadas.flatMap(parte => {
        const resposta = respostaDe(parte)
        // When the date comes from the salary question, its own checks are left to
        // `mudancaDoContrato.conferir()`. The check on going back to daily pay applies either way.
        const mensagem =
          (!temADoSalario(parte) && (erroDoDesdeQuando(resposta) || erroDoDiaPorVir(comPassado[parte], resposta))) ||
          erroDeVoltarADiaria(comPassado[parte], resposta)
        return mensagem ? { mensagem, aba: parte, campo: CAMPO_DO_ERRO[parte] } : []
      }),
    // Without a contract date, only parts that changed get a key; an untouched part is absent from
    // the result.
    datas: (): Partial<Record<ParteComPassado, ValeDesde>> =>
      contratadaEm
        ? { contrato: contratadaEm, beneficios: contratadaEm }
        : Object.fromEntries(
            perguntadas.map(parte => [
              parte,
              dataDaResposta(guardada ?? {}, respostaDe(parte) ?? '', comPassado[parte]),
            ]),
          ),
    recomecar: () => setDadas({}),
  }
}
