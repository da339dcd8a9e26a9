/*
 * Decides which eSocial actions a person's card offers and which it demands. oQueCabe crosses the
 * ficha with the events of the current ambiente and gives each action false, true or a sentence;
 * pendenciasDaPessoa drops the false ones, joins the rest with the texts in ACOES and puts the
 * demands first.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { estaDePe } from '@/cadastro/esocial/situacoes'
import { dataDaSaida, estaAtiva, estaAtivaEm, nuncaEntrou } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { situacaoDaPessoaNoEsocial } from '../ficha/situacaoDaFichaNoEsocial'
import {
  admissaoViva,
  admitidaNoGoverno,
  desligamentosEmVigor,
  diaDoDesligamento,
  doAmbiente,
  type EventoDaPessoa,
} from '../vinculo'

/**
 * Each entry is a title and the text used when the action is merely offered. Key order is display
 * order within each urgency level, and a new key also needs an answer in oQueCabe, or the Record
 * type fails to compile.
 */
const ACOES = {
  assistente: ['Admissão e alterações', 'O que sai da ficha: a admissão, os dados pessoais e o contrato.'],
  desligar: ['Desligar', 'O desligamento (S-2299) nasce da confirmação do acerto de contas.'],
  corrigirDesligamento: ['Corrigir o desligamento', 'Uma verba ou o motivo se retificam pelo acerto de contas.'],
  cancelarDesligamento: ['Desfazer o desligamento', 'Foi lançado por engano e não teve efeito.'],
  reintegrar: ['Reintegrar', 'O desligamento teve efeito, e a pessoa volta na mesma matrícula.'],
  afastar: ['Informar um afastamento', 'Para o que não sai de atestado, férias ou escala zerada.'],
  ferias: ['Férias', 'As férias lançadas, e como cada uma está no governo.'],
  corrigirAfastamento: ['Afastamentos informados', 'Corrigir as datas ou o motivo, ou informar o término.'],
  dataDeAdmissao: ['Data de admissão', 'A pessoa começou noutro dia.'],
  transferirSaida: [
    'Transferir para outra empresa do grupo',
    'Sem rescisão, com a mesma admissão e a mesma matrícula.',
  ],
  cancelarContratacao: ['Contratação que não houve', 'Tira do governo a admissão e tudo o que veio depois dela.'],
} as const

export type IdDaPendencia = keyof typeof ACOES

export interface PendenciaDaPessoa {
  id: IdDaPendencia
  titulo: string
  texto: string
  /** O governo está esperando por isto. */
  urgente: boolean
}

interface Pessoa {
  ficha: Funcionario
  ambiente: AmbienteDoEsocial
  eventos: readonly EventoDaPessoa[]
}

/** Verdadeiro oferece a ação; uma frase a cobra. */
function oQueCabe(pessoa: Pessoa, temOutraEmpresa: boolean): Record<IdDaPendencia, boolean | string> {
  const { ficha, ambiente } = pessoa
  const eventos = doAmbiente(pessoa.eventos, ambiente)
  const dePe = (codigo: string) => eventos.filter(evento => evento.codigo === codigo && estaDePe(evento))
  const admissaoNoGovernoProducao = !!ficha.esocial?.admissaoNoGoverno
  const admitida = admitidaNoGoverno({ ambiente, eventos, admissaoNoGovernoProducao })
  const saida = dataDaSaida(ficha)
  const dtAdm = admissaoViva(eventos)?.entrada?.contrato?.dtAdm
  // Active and with no exit date on the ficha: someone whose exit is already dated does not count
  // as staying.
  const fica = estaAtiva(ficha) && !saida
  // The dismissal must carry the same day as the ficha. If the two days differ, the exit counts as
  // not yet informed.
  const saidaInformada = dePe('S-2299').some(evento => diaDoDesligamento(evento) === saida)
  // Dismissals before the current admission belong to an earlier contract: with admission on
  // 2024-05-01, one of 2022-12-31 does not offer an undo or a reinstatement.
  const desligada = desligamentosEmVigor(eventos).some(e => diaDoDesligamento(e) >= (ficha.admissao ?? ''))
  const desistiu = nuncaEntrou(ficha)
  const { modo } = situacaoDaPessoaNoEsocial(pessoa)
  // A missing admission is demanded only while the person is active and the eSocial is switched
  // on.
  const porAdmitir = modo === 'admissao' && estaAtivaEm(ficha) && ambiente !== 'desligado'
  // In "a || sentence", a true condition merely offers the action and a false one demands it. For
  // dataDeAdmissao, equal dates offer the change, different dates show both in a demand, and no
  // date in the eSocial hides the action.
  return {
    assistente: porAdmitir ? 'A admissão desta pessoa ainda não foi gerada.' : modo === 'alteracao',
    desligar:
      admitida &&
      !saidaInformada &&
      !desistiu &&
      (fica || `A ficha tem saída${saida ? ` em ${diaBr(saida)}` : ''}, e o desligamento não foi gerado.`),
    corrigirDesligamento: saidaInformada,
    cancelarDesligamento: desligada,
    reintegrar: desligada,
    afastar: admitida && estaAtiva(ficha),
    ferias: admitida,
    corrigirAfastamento: dePe('S-2230').length > 0,
    dataDeAdmissao:
      !!dtAdm && (dtAdm === ficha.admissao || `A ficha diz ${diaBr(ficha.admissao)}; o eSocial, ${diaBr(dtAdm)}.`),
    transferirSaida: fica && temOutraEmpresa,
    cancelarContratacao:
      dePe('S-2200').length > 0 &&
      (!desistiu || `A pessoa saiu em ${diaBr(saida)}, antes da admissão, e o governo ainda a conta como admitida.`),
  }
}

export function pendenciasDaPessoa(pessoa: Pessoa, temOutraEmpresa: boolean): PendenciaDaPessoa[] {
  // A cancelled hiring leaves nothing to offer, whatever its events say.
  if (pessoa.ficha.contratacaoCancelada) return []
  const cabe = oQueCabe(pessoa, temOutraEmpresa)
  return (Object.keys(ACOES) as IdDaPendencia[])
    .filter(id => cabe[id])
    .map(id => {
      // A sentence from oQueCabe replaces the standard text and marks the item urgent. The sort
      // that follows is stable, so items of equal urgency keep the order of ACOES.
      const [[titulo, texto], cobranca] = [ACOES[id], cabe[id]]
      return typeof cobranca === 'string'
        ? { id, titulo, texto: cobranca, urgente: true }
        : { id, titulo, texto, urgente: false }
    })
    .sort((a, b) => Number(b.urgente) - Number(a.urgente))
}
