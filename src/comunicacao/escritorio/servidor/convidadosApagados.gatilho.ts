import { MarcaDeEscrita } from '@nuvem/comum/valores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { GrupoDoWhatsAppQr } from '../tipos'
import { chaveDoConvidado } from '../waQrMotor/convidados'
import { colecaoDo } from './lugares'

const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })

/** Quem foi apagado do cadastro sai também das listas de convidados, que guardam o nome e o celular dele. */
export default gatilho({
  colecao: ['funcionarios', 'prestadores'],
  quando: ({ antes, depois }) => !!antes && !depois,
  async executar({ ambiente, colecao, id }, { banco }) {
    const chave = chaveDoConvidado({ tipo: colecao === 'funcionarios' ? 'colaborador' : 'prestador', id })
    const grupos = colecaoDo(ambiente, 'wa_qr_grupos')
    const lote = banco.lote()
    for (const grupo of await banco.buscar<GrupoDoWhatsAppQr>(grupos))
      if (Object.hasOwn(grupo.convidados, chave))
        lote.mesclar(`${grupos}/${grupo.id}`, { convidados: { [chave]: APAGAR } })
    await banco.escrever(lote)
  },
})
