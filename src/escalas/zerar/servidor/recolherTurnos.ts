import type { Filtro } from '@nuvem/comum/consulta'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { EscalaZerada, Turno } from '../../tipos'

export interface TurnosRecolhidos {
  recolhidos: number
  avulsosQueFicaram: number
  erro?: string
}

const postoAMao = ({ origem, presencaManual, coberturaDoRelogio }: Turno): boolean =>
  origem === 'avulso' || !!presencaManual || !!coberturaDoRelogio

/** Uma falha aqui não desfaz o período, que já vale: vai na resposta, e repetir o pedido termina o trabalho. */
export async function recolherTurnos(
  { banco, registro }: Pick<Meios, 'banco' | 'registro'>,
  raiz: string,
  periodos: readonly Pick<EscalaZerada, 'funcionarioId' | 'inicio' | 'fimBusca'>[],
): Promise<TurnosRecolhidos> {
  const conta = { recolhidos: 0, avulsosQueFicaram: 0 }
  try {
    for (const { funcionarioId, inicio, fimBusca } of periodos) {
      const filtros: Filtro[] = [
        ['funcionarioId', '==', funcionarioId],
        ['data', '>=', inicio],
        ['data', '<=', fimBusca],
      ]
      const { saem, ficam } = await banco.transacao(async t => {
        // O recusado já não chama ninguém, e é por ele que se chega à ausência lançada junto.
        const turnos = (await t.buscar<Turno>(`${raiz}/turnos`, { filtros })).filter(u => u.estado !== 'recusado')
        const daEscala = turnos.filter(turno => !postoAMao(turno))
        for (const { id } of daEscala) t.apagar(`${raiz}/turnos/${id}`)
        return { saem: daEscala.length, ficam: turnos.length - daEscala.length }
      })
      conta.recolhidos += saem
      conta.avulsosQueFicaram += ficam
    }
    return conta
  } catch (erro) {
    registro.error({ erro }, 'os turnos de uma escala zerada não foram retirados')
    return { ...conta, erro: 'a escala foi zerada, mas nem todos os turnos publicados saíram — confira na Agenda.' }
  }
}
