/*
 * Shows, beside a confirmed settlement, where its S-2299 stands, and offers the one action that
 * fits: generate it, rectify it or none. The person's events are narrowed to the current
 * environment and to this termination date, and the latest version decides both the text and the
 * button.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { vaiAoEsocial } from '../../admissao/categoria'
import { SeloDoEvento } from '../../central/pecas'
import { gerarDaPessoa } from '../gerarDaPessoa'
import { usePedido } from '../usePedido'
import { usePessoaNoEsocial } from '../usePessoaNoEsocial'
import { diaDoDesligamento, doAmbiente, estaACaminho, ultimaVersao } from '../vinculo'

interface Props {
  f: Funcionario
  dtDeslig: Dia
  aoRetificar: () => void
  /** Sem isto, só se mostra o que já existe. */
  aoGerar?: () => void
}

/** No acerto confirmado: onde está o S-2299 dele. */
export function DesligamentoNoEsocial({ f, dtDeslig, aoRetificar, aoGerar }: Props) {
  const { eventos, ambiente, carregando } = usePessoaNoEsocial(f)
  const { ocupado, pedir } = usePedido()
  // Nothing shows while loading, so the offer to generate does not flash up before the events are
  // known.
  if (carregando || ambiente === 'desligado' || !vaiAoEsocial(f)) return null
  // The date is part of the match: a person who left, came back and left again has more than one
  // S-2299, and only the one for this settlement counts.
  const evento = ultimaVersao(
    doAmbiente(eventos, ambiente).filter(um => um.codigo === 'S-2299' && diaDoDesligamento(um) === dtDeslig),
  )
  if (!evento && !aoGerar) return null
  const gerar = () =>
    pedir(async () => {
      // aoGerar runs only after the generation succeeds; a failure skips it and the success text.
      await gerarDaPessoa(f, 'S-2299')
      aoGerar?.()
      return 'Desligamento gerado como rascunho na Central do eSocial. Aprove em Pede ação para enviar.'
    })
  // An event on its way cannot be rectified. Otherwise it must be accepted, or itself replace
  // another, so a rectification that did not get through can be tried again.
  const retificavel = evento && !estaACaminho(evento) && (evento.situacao === 'aceito' || evento.substitui)
  const acao = evento ? (
    retificavel && (
      <Botao variante="secundario" onClick={aoRetificar}>
        Retificar o desligamento no eSocial
      </Botao>
    )
  ) : (
    <Botao variante="secundario" disabled={ocupado} onClick={gerar}>
      Gerar o desligamento (S-2299)
    </Botao>
  )
  return (
    <Aviso gravidade={evento ? 'info' : 'atencao'} acoes={acao}>
      {evento ? (
        <>
          {evento.substitui ? 'Retificação do desligamento' : 'Desligamento'} no eSocial (S-2299):{' '}
          <SeloDoEvento evento={evento} />
        </>
      ) : (
        'Este desligamento ainda não tem evento no eSocial.'
      )}{' '}
      <LinkDeRota to={`/app/esocial?aba=pessoas&pessoa=${f.id}`}>Abrir na Central</LinkDeRota>
    </Aviso>
  )
}
