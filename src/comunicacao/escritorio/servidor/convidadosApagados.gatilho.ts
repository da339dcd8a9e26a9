import { MarcaDeEscrita } from '@nuvem/comum/valores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ConvidadoDoGrupo, GrupoDoWhatsAppQr, ItemDeSaidaDoConector } from '../tipos'
import { type Convidados, chaveDoConvidado } from '../waQrMotor/convidados'
import { colecaoDo } from './lugares'

const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })

/** A ficha repetida que se juntou a outra deixa os convites à que ficou; o que estava na fila pede-se de novo. */
function naOutraFicha(convidado: ConvidadoDoGrupo, saiu: string, convidados: Convidados): Convidados {
  const chave = chaveDoConvidado(convidado)
  if (chave === saiu || Object.hasOwn(convidados, chave)) return {}
  const { situacao } = convidado
  return { [chave]: { ...convidado, itemId: null, situacao: situacao === 'na_fila' ? 'aguardando' : situacao } }
}

/** Quem foi apagado do cadastro sai também das listas de convidados e da fila, que guardam o nome e o celular dele. */
export default gatilho({
  colecao: ['funcionarios', 'prestadores'],
  quando: ({ antes, depois }) => !!antes && !depois,
  async executar({ ambiente, colecao, id }, { banco }) {
    const chave = chaveDoConvidado({ tipo: colecao === 'funcionarios' ? 'colaborador' : 'prestador', id })
    const grupos = colecaoDo(ambiente, 'wa_qr_grupos')
    const fila = colecaoDo(ambiente, 'wa_qr_fila')
    const lote = banco.lote()
    for (const { id: grupoId, convidados } of await banco.buscar<GrupoDoWhatsAppQr>(grupos)) {
      if (!Object.hasOwn(convidados, chave)) continue
      const daOutra = naOutraFicha(convidados[chave]!, chave, convidados)
      lote.mesclar(`${grupos}/${grupoId}`, { convidados: { ...daOutra, [chave]: APAGAR } })
      const doGrupo = await banco.buscar<ItemDeSaidaDoConector>(fila, { filtros: [['grupoId', '==', grupoId]] })
      for (const item of doGrupo) if (item.convidado === chave) lote.apagar(`${fila}/${item.id}`)
    }
    await banco.escrever(lote)
  },
})
