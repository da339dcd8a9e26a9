import type { ComponentProps } from 'react'
import { oQueFaltaLer } from '@/data/leituras/estado'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import type { DadosDosEventos } from './useDadosDosEventos'

interface Props extends ComponentProps<typeof JanelaDeAcao> {
  dados: Pick<DadosDosEventos, 'leitura'>
}

/** O que se faz a uma noite pelo que se vê de quem veio: as presenças que ainda não se leram não são "ninguém". */
export const JanelaComPresencas = ({ dados: { leitura }, principal, children, ...janela }: Props) => (
  <JanelaDeAcao {...janela} principal={principal && { ...principal, espera: !!oQueFaltaLer(leitura) }}>
    <AguardarLeitura leitura={leitura} oQue="as presenças deste evento">
      {children}
    </AguardarLeitura>
  </JanelaDeAcao>
)
