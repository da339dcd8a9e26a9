import { iguais } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Evento } from '../../tipos'

const doDia = ({ data, localId }: Evento) => ({ data, localId })
const daCasa = ({ localId, clienteId }: Evento) => ({ localId, clienteId })

/** O que, de cada registro, repete a noite: é por aí que a porta, as listas e os limites de cada um o acham. */
const REPETEM: Readonly<Record<string, (noite: Evento) => object>> = {
  terceiros_credenciais: ({ data, localId, localNome, nome }) => ({
    eventoData: data,
    eventoNome: nome,
    localId,
    localNome,
  }),
  terceiros_acessos: ({ data, localId }) => ({ eventoData: data, localId }),
  eventos_fotos: noite => ({ ...doDia(noite), localNome: noite.localNome, eventoNome: noite.nome }),
  eventos_trocas: doDia,
  eventos_ocorrencias: ({ localId }) => ({ localId }),
  eventos_fechamentos: noite => ({ ...doDia(noite), ...daCasa(noite) }),
  eventos_fechamento_fotos: daCasa,
}

/** A noite mudou de dia, de casa ou de nome: quem tem uma credencial para ela procuraria outra. */
export async function levarRegistros(t: Transacao, ambiente: string, noite: Evento): Promise<void> {
  for (const [colecao, campos] of Object.entries(REPETEM)) {
    const caminho = `orgs/${ambiente}/${colecao}`
    for (const registro of await t.buscar(caminho, { filtros: [['eventoId', '==', noite.id]] }))
      if (!iguais({ ...registro, ...campos(noite) }, registro)) t.atualizar(`${caminho}/${registro.id}`, campos(noite))
  }
}
