import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { pedirExclusao } from '../../eventos/servidor/exclusao'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { retirarEvento } from '../../eventos/servidor/rascunhos'
import type { EventoEsocial } from '../../tipos'
import { desistirDaExclusao, emCadaVinculo, estaParado, tentarSozinho } from './porContaPropria'

/*
 * A saída registra-se às vezes semanas depois, e o governo não a aceita de quem ainda tem lá uma mudança de contrato posterior a ela.
 */

export const DEPOIS_DA_SAIDA = 'A mudança é de depois da saída.'

const diaDe = ({ entrada }: EventoEsocial): Dia => entrada?.dtAlteracao ?? ''

const veioDepois = ({ desligamentoEm }: Funcionario, evento: EventoEsocial): boolean =>
  !!desligamentoEm && diaDe(evento) > desligamentoEm

const mudancasDe = (eventos: readonly EventoEsocial[]) => eventos.filter(({ codigo }) => codigo === 'S-2206')

/** As que se mandaram excluir só por isso: desfeita a saída, vão de novo. */
export const excluidasPelaSaida = (eventos: readonly EventoEsocial[]): string[] =>
  eventos.flatMap(({ motivo, referencia }) => (motivo === DEPOIS_DA_SAIDA && referencia?.eventoExcluidoId) || [])

export async function retirarDepoisDaSaida(mesa: MesaDoEsocial, funcionarioId: string): Promise<void> {
  for (const { ficha, eventos } of await emCadaVinculo(mesa, funcionarioId))
    for (const evento of mudancasDe(eventos))
      if (veioDepois(ficha, evento) && estaParado(evento))
        await retirarEvento(mesa, evento, 'cancelado', DEPOIS_DA_SAIDA)
}

/** Devolve os dias das que, desfeita a saída ou passada a outro dia, voltaram a ser devidas. */
export async function excluirDepoisDaSaida(mesa: MesaDoEsocial, funcionarioId: string): Promise<Dia[]> {
  const devidas = new Set<Dia>()
  for (const { ficha, eventos } of await emCadaVinculo(mesa, funcionarioId)) {
    const excluidas = excluidasPelaSaida(eventos)
    for (const evento of mudancasDe(eventos))
      if (veioDepois(ficha, evento)) {
        if (evento.situacao === 'aceito')
          await tentarSozinho(mesa, pedirExclusao(mesa, evento, { motivo: DEPOIS_DA_SAIDA }))
      } else if (evento.motivo === DEPOIS_DA_SAIDA || excluidas.includes(evento.id)) {
        await desistirDaExclusao(mesa, evento, eventos, DEPOIS_DA_SAIDA, 'A mudança voltou a valer.')
        devidas.add(diaDe(evento))
      }
  }
  return [...devidas].sort()
}
