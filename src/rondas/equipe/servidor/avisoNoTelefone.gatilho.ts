import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { AvisoDaEquipe } from '@/comunicacao/telefone/AlarmeDaCentral'
import { avisarNosTelefones } from '@/comunicacao/telefone/servidor/avisarNosTelefones'

/** Com o aplicativo fechado, o aviso só chega assim; cada repetição de um alarme chama de novo. */
export default gatilho<AvisoDaEquipe>({
  colecao: 'equipe_avisos',
  quando: ({ antes, depois }) => !!depois && !depois.lidoEm && depois.criadoEm !== antes?.criadoEm,
  async executar({ ambiente, id, depois }, meios) {
    if (!depois) return
    const titulo = depois.alarme ? '🚨 ALARME DA CENTRAL' : 'Aviso da central'
    await avisarNosTelefones(meios, ambiente, [id], { titulo, texto: depois.texto, tela: 'campo' })
  },
})
