/*
 * Edits a posto's fence and its address, which feed each other: the map's answer can fill the
 * address, and the address is offered to the map as a search text. The origem field decides what
 * may be overwritten, with typing marking the address 'digitado'. Map answers arrive late, so the
 * functions that receive them are effect events, which see the latest rendered form rather than
 * the one that was there when the question was asked.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import type { EnderecoFiscal } from '@/cadastro/tipos'
import { resultadoDaPosicao } from '@/data/endereco/geocodeGoogle'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { enderecoDaSugestao, enderecoDoPostoEmLinha, temLogradouro } from '../cerca/enderecoDoPosto'
import { MapaCerca } from '../cerca/MapaCerca'
import type { EnderecoDoPosto } from '../tipos'
import type { PropsDaSecao } from './formularioDoPosto'

/**
 * The const assertion keeps the names as literals, so endereco[campo] is type-checked. The order
 * here is the order on screen.
 */
const CAMPOS = [
  ['logradouro', 'Rua'],
  ['numero', 'Número'],
  ['complemento', 'Complemento'],
  ['bairro', 'Bairro'],
  ['municipio', 'Cidade'],
  ['uf', 'UF'],
  ['cep', 'CEP'],
] as const

/** Um posto que abre com cerca e sem rua ganha a do mapa, para alguém conferir. */
function useSugestaoDaCerca({ form, mudar }: Omit<PropsDaSecao, 'erros'>) {
  // Decided once, at mount: the fence's point if the address has no street, otherwise null, which
  // means no lookup. Later moves of the fence don't change it.
  const [ponto] = useState(temLogradouro(form.endereco) ? null : form.geo)
  const sugerir = useEffectEvent((endereco: EnderecoDoPosto) => {
    // Compares by reference, so a fence replaced by a new object while the lookup ran makes the
    // answer stale and it is dropped. It is also dropped if a street was filled in meanwhile.
    if (form.geo === ponto && !temLogradouro(form.endereco)) mudar({ endereco })
  })
  // ponto keeps its first value, so typing in the form doesn't repeat the lookup. An empty answer
  // suggests nothing.
  useEffect(() => {
    if (ponto)
      resultadoDaPosicao(ponto.lat, ponto.lng).then(achado => achado && sugerir(enderecoDaSugestao(achado, 'sugerido')))
  }, [ponto])
}

interface Props extends PropsDaSecao {
  doCliente: EnderecoFiscal | undefined
}

export function SecoesDoLugar({ form, mudar, doCliente }: Props) {
  const { endereco } = form
  const [achado, setAchado] = useState<EnderecoDoPosto | null>(null)
  useSugestaoDaCerca({ form, mudar })

  // origem comes last so that it wins over any value in mudanca. Calling this with an empty object
  // changes nothing but origem, which is how 'Está certo' confirms a suggested address.
  const digitar = (mudanca: Partial<EnderecoDoPosto>) =>
    mudar({ endereco: { ...endereco, ...mudanca, origem: 'digitado' } })
  // The client's record says cidade where the posto says municipio, and municipioIbge is taken out
  // so it doesn't leak into the posto's address. Going through digitar marks the result as typed,
  // which keeps a later map answer from replacing it when it has a street.
  const usarODoCliente = ({ cidade, municipioIbge: _, ...partes }: EnderecoFiscal) =>
    digitar({ ...partes, municipio: cidade })
  // The complement in the form survives; all other fields, origem included, come from the map.
  const usar = (doMapa: EnderecoDoPosto) => mudar({ endereco: { ...doMapa, complemento: endereco.complemento } })
  // O que alguém digitou, o mapa só oferece trocar. A resposta dele demora: vale o formulário de quando ela chega.
  const usarSeVago = useEffectEvent((doMapa: EnderecoDoPosto) => {
    // A typed address with a street is kept, and the map's version is only offered below. A typed
    // one without a street, or one of any other origin, is replaced.
    if (endereco.origem !== 'digitado' || !temLogradouro(endereco)) usar(doMapa)
  })
  // Runs only when the map reports another address. Were the form a dependency too, each keystroke
  // would run this again and could put the map's address back over the edit.
  useEffect(() => {
    if (achado) usarSeVago(achado)
  }, [achado])
  // Compared as one line of text with the form's address to decide whether to offer the swap. The
  // form's complement is blanked there, so a 'sala 2' that usar would preserve doesn't count as a
  // difference.
  const doMapa = enderecoDoPostoEmLinha(achado)

  return (
    <>
      <SecaoDoFormulario
        id="cerca"
        titulo="Cerca"
        descricao="O ponto e o raio em que uma batida conta como feita no posto."
      >
        <MapaCerca
          cerca={form.geo}
          aoMudar={geo => mudar({ geo })}
          aoAcharEndereco={setAchado}
          sugestao={[endereco.logradouro, endereco.numero, endereco.municipio].filter(Boolean).join(', ')}
          altura={280}
        />
      </SecaoDoFormulario>
      <SecaoDoFormulario
        id="endereco"
        titulo="Endereço do posto"
        descricao={
          endereco.origem === 'sugerido'
            ? 'Sugerido pelo mapa a partir da cerca. Confira e salve.'
            : 'A busca e o pino do mapa, logo acima, preenchem sozinhos. É o endereço que sai na ordem de serviço.'
        }
        acoes={
          endereco.origem === 'sugerido' && (
            <Botao variante="escritorio" onClick={() => digitar({})}>
              Está certo
            </Botao>
          )
        }
      >
        {achado && doMapa && doMapa !== enderecoDoPostoEmLinha({ ...endereco, complemento: '' }) && (
          <p role="status" className="text-sm text-slate-700">
            <span ref={ditoAoAparecer}>O mapa achou: {doMapa}.</span>{' '}
            <Botao variante="escritorio" onClick={() => usar(achado)}>
              Usar o do mapa
            </Botao>
          </p>
        )}
        {/* Só a pedido: da cidade dependem os feriados e o ISS, e o cliente pode ter a sede noutra. */}
        {doCliente && temLogradouro(doCliente) && !temLogradouro(endereco) && (
          <Botao variante="escritorio" className="self-start" onClick={() => usarODoCliente(doCliente)}>
            Usar o do cliente: {[doCliente.logradouro, doCliente.numero, doCliente.cidade].filter(Boolean).join(', ')}
          </Botao>
        )}
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          {CAMPOS.map(([campo, rotulo]) => (
            <CampoForm key={campo} label={rotulo} className={campo === 'logradouro' ? 'sm:col-span-2' : undefined}>
              <CampoTexto
                autoComplete="off"
                maxLength={campo === 'uf' ? 2 : undefined}
                inputMode={campo === 'cep' ? 'numeric' : undefined}
                value={endereco[campo]}
                onChange={({ target: { value } }) => digitar({ [campo]: campo === 'uf' ? value.toUpperCase() : value })}
              />
            </CampoForm>
          ))}
        </GradeDoFormulario>
      </SecaoDoFormulario>
    </>
  )
}
