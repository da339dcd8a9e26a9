import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { avisarNosTelefones } from '@/comunicacao/telefone/servidor/avisarNosTelefones'
import { horaDoInstante } from '@/data/calendario/fuso'
import { temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { quemAlcanca } from '@/sessao/servidor/quemAlcanca'
import type { ExecucaoRonda, Ronda } from '../../tipos'

/** Uma volta antiga que só agora chegou de um telefone sem sinal já não é notícia. */
const AINDA_E_NOTICIA_MS = 30 * 60_000

const comecou = (antes: ExecucaoRonda | null, depois: ExecucaoRonda) => !antes && depois.status === 'em_andamento'
const acabou = (antes: ExecucaoRonda | null, depois: ExecucaoRonda) =>
  antes?.status === 'em_andamento' && depois.status === 'concluida'

/** Só nos telefones: por e-mail, seriam milhares numa noite. */
export default gatilho<ExecucaoRonda>({
  colecao: 'rondas_execucoes',
  quando: ({ antes, depois }) => !!depois && (comecou(antes, depois) || acabou(antes, depois)),
  async executar({ ambiente, id, antes, depois }, meios) {
    if (!depois) return
    const { rondaId, rondaNome, funcionarioNome, iniciadaEm, finalizadaEm } = depois
    const inicio = comecou(antes, depois)
    const quando = inicio ? iniciadaEm : finalizadaEm
    if (Date.now() - Date.parse(quando ?? '') > AINDA_E_NOTICIA_MS) return
    const ronda = await meios.banco.ler<Ronda>(`orgs/${ambiente}/rondas/${rondaId}`)
    const { aoIniciar = true, aoConcluir = true } = ronda?.alertas ?? {}
    if (!(inicio ? aoIniciar : aoConcluir)) return
    const central = await quemAlcanca(meios, ambiente, 'rondas_execucoes', { ...depois, id }, quem =>
      temPapel(quem, ...CAMPO),
    )
    await avisarNosTelefones(
      meios,
      ambiente,
      central.map(({ uid }) => uid),
      {
        titulo: inicio ? `${rondaNome}: ronda iniciada` : `${rondaNome}: ronda concluída`,
        texto: `${funcionarioNome}, às ${horaDoInstante(quando)}`,
        tela: 'rondas',
      },
    )
  },
})
