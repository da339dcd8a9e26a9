import { iguais } from '@nuvem/comum/consulta'
import { estaMarcado, marcadoPara } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import { rascunhoDaPessoa } from '../admissao/rascunhoDaPessoa'
import type { EventoEsocial, OrigemDoEvento } from '../tipos'
import type { AfastamentoDevido } from './afastamentosDaPessoa'
import { caminhoDoAfastamento, ehDoAfastamento } from './entradaDoAfastamento'
import { primeiroDiaParaInformar } from './montarS2230'

/** O campo da `origem` do evento que aponta o registro. */
export const CAMPO_DA_ORIGEM = {
  ausencia: 'grupoId',
  ferias: 'feriasId',
  escala_zerada: 'periodoId',
  central: 'afastamentoId',
} as const

/** "inicio" e "termino" são as duas metades de um afastamento que foi ao governo ainda sem volta. */
export type ParteDoAfastamento = 'inteiro' | 'inicio' | 'termino'

const JA_SAIU: readonly string[] = ['na_fila', 'enviado', 'aceito']

/** O que falta informar. Uma retificação não pode acrescentar o término: ele vai num evento só dele. */
export function partesDevidas(
  { id, entrada }: AfastamentoDevido,
  eventos: readonly EventoEsocial[],
): ParteDoAfastamento[] {
  const dele = eventos.filter(evento => ehDoAfastamento(evento, entrada.origem, id))
  // O começo foi ao governo por outro sistema.
  if (dele.length && dele.every(evento => !evento.entrada?.inicio)) return ['termino']
  const semVolta = dele
    .filter(evento => JA_SAIU.includes(evento.situacao) && !estaMarcado(evento))
    .filter(evento => evento.entrada?.inicio && !evento.entrada.fim)
  if (!semVolta.length || !entrada.fim) return ['inteiro']
  return semVolta.some(evento => iguais(evento.entrada?.inicio, entrada.inicio)) ? ['termino'] : ['inicio', 'termino']
}

export function rascunhoDoAfastamento(
  ficha: Funcionario,
  { id, entrada }: AfastamentoDevido,
  parte: ParteDoAfastamento = 'inteiro',
  origem: OrigemDoEvento = { tipo: entrada.origem, [CAMPO_DA_ORIGEM[entrada.origem]]: id },
) {
  const { inicio, fim } = entrada
  const termino = parte === 'termino' && fim
  const rascunho = rascunhoDaPessoa(
    ficha,
    { ...entrada, inicio: termino ? null : inicio, fim: parte === 'inicio' ? null : fim },
    termino ? termino.dtTermAfast : inicio.dtIniAfast,
  )
  const fato = `${ficha.id}${termino ? '/termino' : ''}${caminhoDoAfastamento(entrada.origem, id)}`
  const espera = termino ? {} : marcadoPara(primeiroDiaParaInformar(inicio))
  return { ...rascunho, ...espera, fato, origem, referencia: { ...rascunho.referencia, fato } }
}
