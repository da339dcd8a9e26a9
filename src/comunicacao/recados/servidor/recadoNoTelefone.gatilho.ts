import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { avisarNosTelefones } from '../../telefone/servidor/avisarNosTelefones'
import type { MensagemDeCampo } from '../tipos'

/** A resposta da central chega a quem está na rua também com o sistema fechado. */
export default gatilho<MensagemDeCampo>({
  colecao: 'mensagens',
  quando: ({ antes, depois }) => !antes && depois?.origem === 'central' && !depois.comAviso && !depois.lidaEm,
  async executar({ ambiente, depois }, meios) {
    if (!depois) return
    const { threadUid, deNome, texto } = depois
    await avisarNosTelefones(meios, ambiente, [threadUid], { titulo: `Central: ${deNome}`, texto, tela: 'mensagens' })
  },
})
