import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { paraMs } from '@/data/calendario/fuso'
import { normalizarEscolta } from '../normalizar'
import { novaPosicao } from '../novaPosicao'
import type { Escolta } from '../tipos'
import { ALERTAS, estaNaRua } from '../vocabulario'
import { caminhoDaEscolta } from './abrirEscolta'
import { abrirAlerta } from './alertas'
import { chamarACentral, missoesNaRua } from './naRua'

type Gravada = PosicaoAoVivo & { atualizadoEm?: unknown }

/** Onde está a viatura, que pontos já passou e se saiu do corredor. */
export default gatilho<Gravada>({
  colecao: 'equipe_localizacoes',
  quando: ({ antes, depois }) => !!depois && depois.em !== antes?.em,
  async executar({ ambiente, id: uid, depois: lida, autor }, meios) {
    if (!lida) return
    // Por um ponto a que se chegou sai uma carta: é do telefone que disse onde estava.
    const banco = autor ? meios.banco.emNomeDe(autor) : meios.banco
    // A hora do servidor: com a de cada telefone, um adiantado que se calasse esconderia por horas os outros da guarnição.
    const em = new Date(paraMs(lida.atualizadoEm) ?? Date.parse(lida.em)).toISOString()
    for (const escoltaId of await missoesNaRua(meios.banco, ambiente, uid)) {
      const caminho = caminhoDaEscolta(ambiente, escoltaId)
      const saiu = await banco.transacao(async t => {
        const guardada = await t.ler<Escolta>(caminho)
        if (!guardada || !estaNaRua(guardada)) return null
        const escolta = normalizarEscolta(guardada, escoltaId)
        const { lat, lng, precisaoM } = lida
        const mudou = novaPosicao(escolta, { uid, lat, lng, em, lidaEm: lida.em, precisaoM })
        if (!mudou) return null
        t.atualizar(caminho, mudou)
        // A volta, depois da entrega, é por onde a equipe quiser.
        if (!mudou.ultimaPosicao?.foraCorredor || escolta.ultimaPosicao?.foraCorredor || escolta.status !== 'em_rota')
          return null
        const texto = `A viatura está a ${mudou.ultimaPosicao.distRotaM} m da rota.`
        const alerta = {
          id: `corredor-${escoltaId}-${Date.parse(em)}`,
          escoltaId,
          texto,
          tipo: 'fora_corredor',
        } as const
        return (await abrirAlerta(t, ambiente, alerta, new Date())) ? { escolta, texto } : null
      })
      if (saiu)
        await chamarACentral(meios, ambiente, saiu.escolta, {
          titulo: `${ALERTAS.fora_corredor} — ${saiu.escolta.codigo}`,
          texto: saiu.texto,
        })
    }
  },
})
