import { useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { recebeTudo } from '@/data/leituras/recebeTudo'
import { compararTexto } from '@/data/texto/basico'
import type { OpcaoDePessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { useCatalogoDoPatrimonio } from '../bens/useCatalogoDoPatrimonio'
import { useLugaresDoAlmox } from '../dados/useLugaresDoAlmox'
import type { ConfigDoPatrimonio } from '../tipos'
import type { QuemTemBens } from './semEndereco'

export type Acervo = ReturnType<typeof useAcervo>

/** O que toda a tela do patrimônio lê: os bens, quem os pode ter e o que a empresa pede deles. */
export function useAcervo() {
  const bens = useCollection('ativos')
  const ordens = useCollection('patrimonio_os')
  const quadro = useQuadroDaEquipe()
  const lugares = useLugaresDoAlmox()
  const { data: config } = useDoc<{ id: string } & Partial<ConfigDoPatrimonio>>('config', 'patrimonio')
  const catalogo = useCatalogoDoPatrimonio(config, quadro.data)
  const { pessoasDesligadas } = catalogo
  const { postos, postoPorId } = lugares
  const soParte = !recebeTudo('postos') || !recebeTudo('funcionarios_quadro')

  const pessoas = useMemo(
    () =>
      quadro.data
        .filter(({ id, nome }) => nome?.trim() && !pessoasDesligadas.has(id))
        .map(({ id, nome, cargo }): OpcaoDePessoa => ({ id, nome, detalhe: cargo }))
        .sort((a, b) => compararTexto(a.nome, b.nome)),
    [quadro.data, pessoasDesligadas],
  )
  const quemTemBens = useMemo(
    (): QuemTemBens => ({
      postos: postos.length ? postoPorId : null,
      pessoas: quadro.carregando || quadro.erro || quadro.semAcesso ? null : new Set(quadro.data.map(({ id }) => id)),
      pessoasDesligadas,
      soParte,
    }),
    [soParte, postos, postoPorId, quadro, pessoasDesligadas],
  )
  const postosAbertos = useMemo(() => postos.filter(posto => postoAtivo(posto)), [postos])

  return {
    ...lugares,
    ativos: bens.data,
    ordens: ordens.data,
    /** Quem pode ter um bem. Enquanto não se sabe, não se diz que nada está fora do lugar. */
    quemTem: estadoDasLeituras({ carregando: quadro.carregando, erro: quadro.erro }, lugares),
    leituraDosLugares: estadoDasLeituras(lugares),
    /** Sem as ordens, a volta de um conserto não fecharia a dele. */
    leituraDasOrdens: estadoDasLeituras(ordens),
    carregando: bens.carregando,
    erro: bens.erro,
    config,
    catalogo,
    pessoas,
    fichas: quadro.data,
    quemTemBens,
    postosAbertos,
  }
}
