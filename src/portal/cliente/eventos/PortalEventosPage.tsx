/*
 * Lists a client's events between two dates and lets the person change those dates. The client
 * comes from useQualCliente and the dates from useFiltrosDaTela; together they form the key under
 * which useLeitura reads from the server. What is on screen follows from that key and from atual:
 * a client picker, a skeleton, an error, the list, or a note that it is empty.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { EscolhaOCliente } from '../EscolhaOCliente'
import { useQualCliente } from '../useQualCliente'
import { EventoNaLista } from './EventoNaLista'

const buscarEventosDaCasa = noServidor<typeof import('../servidor/portalEventosCasa.funcao')>('portalEventosCasa')

/**
 * Counted to each side of today: opened on 31 March, the page starts with 1 March to 30 April.
 */
const DIAS_EM_VOLTA = 30

/** As noites que um cliente contrata, com a equipe de cada uma. */
export function PortalEventosPage() {
  const { clienteId, pedido, filtros } = useQualCliente()
  const [periodo, mudar] = useFiltrosDaTela({
    de: somarDias(hoje(), -DIAS_EM_VOLTA),
    ate: somarDias(hoje(), DIAS_EM_VOLTA),
  })
  // Both the client and the dates are in the key, so changing either one makes a different
  // reading. It is null without a client or with an invalid period, and then the skeleton stays
  // hidden as well.
  const chave = clienteId && periodoValido(periodo) ? JSON.stringify([clienteId, periodo]) : null
  const { atual } = useLeitura(chave, () => buscarEventosDaCasa({ ...pedido, inicio: periodo.de, fim: periodo.ate }))
  // Undefined means there is no value yet and draws nothing here; only an empty list that was
  // really read brings up the "no events" note.
  const eventos = atual?.valor
  return (
    <Pagina>
      <TituloDaPagina />
      <FiltrosDaLista filtros={filtros}>
        <CampoDeFiltro nome="De">
          <CampoData value={periodo.de} max={periodo.ate} aoMudar={de => mudar({ de })} />
        </CampoDeFiltro>
        <CampoDeFiltro nome="Até">
          <CampoData value={periodo.ate} min={periodo.de} aoMudar={ate => mudar({ ate })} />
        </CampoDeFiltro>
      </FiltrosDaLista>
      {!clienteId && <EscolhaOCliente />}
      {chave && !atual && <Esqueleto linhas={6} altura="h-16" />}
      {atual?.erro && <Aviso gravidade="impede">{mensagemDeErro(atual.erro, 'ler os eventos')}</Aviso>}
      {eventos &&
        (eventos.length ? (
          <ListaLonga itens={eventos} idDe={({ id }) => id} alturaDoItem={76} className="flex flex-col gap-3 pb-3">
            {evento => <EventoNaLista evento={evento} pedido={pedido} />}
          </ListaLonga>
        ) : (
          <Vazio titulo="Nenhum evento neste período" dica="Mude o período para ver os anteriores e os próximos." />
        ))}
    </Pagina>
  )
}
