/*
 * Asks for consent and, once given, shows the download and upload steps shared with the
 * certificate program, where tipo cidadao changes the instructions and the default value of como.
 */
import { useState } from 'react'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { CaixaDeMarcar } from '../assinar/pecas/CaixaDeMarcar'
import { CONTA_DO_GOVERNO } from '../envelope/governo'
import { AssinaturaPorPrograma } from './AssinaturaPorPrograma'
import type { PropsDaDigital } from './PassoDigital'

export function AssinaturaPelaContaDoCidadao(props: PropsDaDigital) {
  // Unticking unmounts the steps, so their progress and messages are lost.
  const [concorda, setConcorda] = useState(false)
  return (
    <Cartao className="flex flex-col gap-3">
      <h2 className="font-semibold">Assinar com a conta {CONTA_DO_GOVERNO}</h2>
      <CaixaDeMarcar marcada={concorda} aoMudar={setConcorda}>
        Li o documento e quero assiná-lo com a minha conta {CONTA_DO_GOVERNO}. O meu nome fica visível a quem abrir o
        arquivo.
      </CaixaDeMarcar>
      {concorda && <AssinaturaPorPrograma tipo="cidadao" {...props} />}
    </Cartao>
  )
}
