/*
 * Lists the event tablets with a search box and opens the windows that create or edit one. Three
 * reads feed it: the tablet records, the devices that paired with them, and the venues, which only
 * the creation window needs. Tablets and devices are joined in memory through
 * dispositivoPareadoId, and the cards get the joined pair. Creating a tablet hands its id back
 * here, which opens the panel showing the ID and code to type into the device.
 */
import { onde } from '@nuvem/cliente/banco'
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useEscadaDaBateria } from '@/ponto/aparelhos/bateria/useEscadaDaBateria'
import { estaAtivo } from '@/ponto/aparelhos/dispositivo'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { ehDaCentralDeAparelhos } from '@/shell/aparelho/central'
import { CartaoDoTablet } from './CartaoDoTablet'
import { NovoTablet } from './NovoTablet'
import { PainelDoTablet } from './PainelDoTablet'

export function EventosAparelhosPage() {
  const { ator } = useAuth()
  // Needs a signed-in ator, membership of the device centre and the permission itself, tested in
  // that order. Without an ator the answer is false, so the create button stays hidden and the
  // panel is read-only.
  const pode = (acao: string) => !!ator && ehDaCentralDeAparelhos(ator) && atorPode(ator, acao)
  // This read alone drives the skeleton, the error box and the empty message below.
  const { data, carregando, erro } = useCollection('dispositivos', onde('tipo', '==', 'eventos'))
  // Several of these rows may point at one tablet. The map below sorts them ascending by
  // ultimoAcesso, compared as text with missing values first, and since a Map keeps the last value
  // set for a key, the latest one stays.
  const { data: aparelhos } = useCollection('aparelhos', onde('dispositivoTipo', '==', 'eventos'))
  const { data: casas } = useCollection('eventos_locais')
  const { escada } = useEscadaDaBateria()
  const agora = useAgora()
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  const [criando, setCriando] = useState(false)
  // Holds the id and not the record, so the panel shows whatever the collection currently says
  // about that tablet and not a copy from the moment of the click.
  const [abertoId, setAbertoId] = useState('')

  // Active tablets come first: with a inactive and b active the subtraction gives 1 - 0 = 1, which
  // puts a after b. Equal states give 0 and fall through to the name. toSorted returns a new
  // array, so data is not reordered in place.
  const tablets = useMemo(
    () => data.toSorted((a, b) => Number(estaAtivo(b)) - Number(estaAtivo(a)) || compararTexto(a.nome, b.nome)),
    [data],
  )
  // Pareado de novo, o relógio tem mais de um aparelho: vale o que deu sinal por último.
  const aparelhoDe = useMemo(
    () =>
      new Map(
        aparelhos
          .toSorted((a, b) => String(a.ultimoAcesso ?? '').localeCompare(String(b.ultimoAcesso ?? '')))
          .map(aparelho => [aparelho.dispositivoPareadoId, aparelho]),
      ),
    [aparelhos],
  )
  // Filtering keeps the order of tablets, so active ones still lead the results.
  const achados = tablets.filter(t => textoCasa(busca, t.nome, t.eventoLocalNome, t.deviceId))
  // Looked up in tablets and not in achados, so typing a search that excludes the open tablet does
  // not close its panel.
  const aberto = tablets.find(({ id }) => id === abertoId)

  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          pode('inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setCriando(true)}>
              Novo aparelho
            </Botao>
          )
        }
      />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => filtrar({ busca: texto })}
            placeholder="Buscar aparelho, casa ou ID…"
          />
        }
        mostrando={achados.length}
        total={tablets.length}
        nomeDoItem={['aparelho', 'aparelhos']}
        aoLimpar={() => filtrar({ busca: '' })}
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os aparelhos')} />}
      {carregando && <Esqueleto linhas={3} altura="h-36" />}
      {!carregando && !erro && !achados.length && (
        <Vazio
          titulo={tablets.length ? 'Nenhum aparelho com esta busca.' : 'Nenhum aparelho ainda.'}
          dica={!tablets.length && 'Crie um para cada porta, e digite nele o ID e o código que aparecem aqui.'}
        />
      )}
      <ul className="grid gap-3 pb-3 md:grid-cols-2 2xl:grid-cols-3">
        {achados.map(tablet => (
          <CartaoDoTablet
            key={tablet.id}
            tablet={tablet}
            aparelho={aparelhoDe.get(tablet.id)}
            escada={escada}
            agora={agora}
            aoAbrir={() => setAbertoId(tablet.id)}
          />
        ))}
      </ul>
      {criando && (
        <NovoTablet
          casas={casas}
          aoFechar={() => setCriando(false)}
          aoCriar={id => {
            // The panel appears once tablets contains this id; until the new record reaches the
            // collection, aberto is undefined and nothing is drawn.
            setCriando(false)
            setAbertoId(id)
          }}
        />
      )}
      {aberto && (
        <PainelDoTablet key={aberto.id} tablet={aberto} podeEditar={pode('editar')} aoFechar={() => setAbertoId('')} />
      )}
    </Pagina>
  )
}
