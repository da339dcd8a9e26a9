import { useMemo, useState } from 'react'
import type { EstadoDaLeitura } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { pedeDesenhoAgora, pedeRostoDoAutor, pedeRostoNaEntrega, regrasDaEntrega } from '../saldos/comprovacao'
import type { ProvaDoMomento, RegrasDaEntrega, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { registroDaConfirmacao } from './confirmacaoNoPapel'
import type { ResultadoDoPasso } from './decisaoDoRosto'

interface Entrega {
  tipo: TipoDeMovimentoDoAlmoxarifado
  paraPessoa: boolean
  /** O material desta entrega pede que quem o recebe assine. */
  precisaAssinatura: boolean
  nomeDeQuemRecebe?: string | null
}

export interface RostoNoAlmox {
  cfg: RegrasDaEntrega
  /** Antes de se ler o que a empresa pede, pareceria que ela não pede nada. */
  leitura: EstadoDaLeitura
  passo: ResultadoDoPasso | null
  setPasso: (passo: ResultadoDoPasso | null) => void
  rostoNaEntrega: boolean
  rostoDoAutor: boolean
  pedeRosto: boolean
  /** A assinatura desenhada se aplica agora. */
  desenhoAgora: boolean
  /** O que dizer a quem tenta gravar sem o passo. */
  faltaDoPasso: string | null
  /** Os campos da prova, para juntar ao documento. */
  registro: () => Promise<ProvaDoMomento>
  ctx: Pick<RegrasDaEntrega, 'assinaturaNaEntrega' | 'rostoNaBaixaEAjuste'>
}

/** O que a empresa pede como prova neste documento de material, e o que já se colheu. */
export function useRostoNoAlmox({ tipo, paraPessoa, precisaAssinatura, nomeDeQuemRecebe }: Entrega): RostoNoAlmox {
  const { data: config, carregando } = useDoc('config', 'patrimonio')
  const cfg = useMemo(() => regrasDaEntrega(config), [config])
  const [passo, setPasso] = useState<ResultadoDoPasso | null>(null)

  const podePedirNaEntrega = tipo === 'saida' && paraPessoa && precisaAssinatura
  const podePedirDoAutor = tipo === 'ajuste' || tipo === 'perda'
  const rostoNaEntrega = podePedirNaEntrega && pedeRostoNaEntrega(cfg)
  const rostoDoAutor = podePedirDoAutor && pedeRostoDoAutor(cfg)
  const pedeRosto = rostoNaEntrega || rostoDoAutor

  const semPasso = `Confirme pelo rosto de ${nomeDeQuemRecebe || 'quem recebe'} (sem cadastro ou sem câmera, a janela deixa seguir com a foto e a assinatura).`
  const registro = async (): Promise<ProvaDoMomento> =>
    pedeRosto && passo ? registroDaConfirmacao('almoxarifado', passo) : {}

  const { assinaturaNaEntrega, rostoNaBaixaEAjuste } = cfg
  return {
    cfg,
    leitura: { carregando: carregando && (podePedirNaEntrega || podePedirDoAutor), erro: null },
    passo,
    setPasso,
    rostoNaEntrega,
    rostoDoAutor,
    pedeRosto,
    desenhoAgora: !rostoNaEntrega || pedeDesenhoAgora(cfg, passo),
    faltaDoPasso: rostoNaEntrega && !passo ? semPasso : null,
    registro,
    ctx: { assinaturaNaEntrega, rostoNaBaixaEAjuste },
  }
}
