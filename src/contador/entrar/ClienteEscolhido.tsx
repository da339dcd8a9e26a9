/*
 * Decides what an accountant sees after choosing a client, going by one read of that client's
 * configuration. Data opens the area, loading shows a waiting card, and anything else ends in a
 * card with either the error or the steps for a client that has no configuration yet. That last
 * card offers a retry through aoTentar and, when temOutros is true, a way back to the client list.
 * An error is also passed up through aoPerder.
 */
import { useEffect, useEffectEvent } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { Lendo } from '../Girando'
import { CONFIG_DA_CENTRAL, CONFIG_GERAL, type ConfigDaCentral, type VinculoDoContador } from '../tipos'
import { AreaDoCliente } from './AreaDoCliente'
import { abrirCliente } from './chamadas'
import { Portao } from './Portao'
import { casca } from './textos'

interface Props {
  vinculo: VinculoDoContador
  temOutros: boolean
  aoTentar: () => void
  /** O servidor deixou de admitir o contador: o acesso acabou, ou o código precisa ser digitado de novo. */
  aoPerder: () => void
}

/** A leitura fica aberta: é por ela que a área se fecha no instante em que o acesso acaba. */
export function ClienteEscolhido({ vinculo, temOutros, aoTentar, aoPerder }: Props) {
  const { data, carregando, erro } = useDoc<ConfigDaCentral>(CONFIG_DA_CENTRAL, CONFIG_GERAL)
  // Lets the effect depend on erro alone: a parent that passes a new aoPerder at each render does
  // not make the loss be reported again.
  const perder = useEffectEvent(aoPerder)
  useEffect(() => {
    if (!erro) return
    console.warn('[Central] configuração do cliente', erro.message)
    perder()
  }, [erro])

  // Data is tested before the other two states, so the area stays mounted for as long as useDoc
  // hands some over.
  if (data) return <AreaDoCliente vinculo={vinculo} temOutros={temOutros} />
  if (carregando)
    return (
      <Portao>
        <Lendo texto={casca.carregando} />
      </Portao>
    )
  return (
    <Portao titulo={vinculo.orgNome}>
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'abrir a Central deste cliente')} aoTentar={aoTentar} />
      ) : (
        <>
          <p className="font-medium text-slate-900">{casca.semConfiguracaoTitulo(vinculo.orgNome)}</p>
          <ol className="flex list-decimal flex-col gap-1 pl-5">
            {casca.semConfiguracaoPassos.map(passo => (
              <li key={passo}>{passo}</li>
            ))}
          </ol>
          <Botao onClick={aoTentar}>{casca.tentarDeNovo}</Botao>
        </>
      )}
      {temOutros && (
        <Botao variante="secundario" onClick={() => abrirCliente(null)}>
          {casca.trocarCliente}
        </Botao>
      )}
    </Portao>
  )
}
