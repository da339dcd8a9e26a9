/*
 * Gathers what waits for someone to act: missing data, refusals, leaves crossing a transfer,
 * drafts, waiting events and leftovers from another ambiente. AbaPedeAcao splits the central's
 * open events by ambiente, and resumoDoPedeAcao sorts the current ones into groups, each drawn by
 * a Bloco that vanishes when empty. Buttons go through Pedir to central.pedir, which receives the
 * action name and the exact events; the leaves are the exception and call the server directly. No
 * list is kept here, so the blocks follow the central.
 */
import { CircleCheck } from 'lucide-react'
import { type ReactNode, useMemo } from 'react'
import { nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { aindaSeDescarta } from '@/cadastro/esocial/situacoes'
import { paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Painel, SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { LISTA, Linha } from '../../pessoas/cartao/LinhaDoAfastamento'
import type { AfastamentoQuePassa } from '../../pessoas/transferencia/afastamentosQuePassam'
import { useAfastamentosQuePassam } from '../../pessoas/transferencia/useAfastamentosQuePassam'
import type { EventoEsocial } from '../../tipos'
import { fraseDaEspera, fraseDaRetentativa } from '../frases'
import { JaInformei } from '../JaInformei'
import { resumoDoPedeAcao } from '../mensagens'
import { ListaDoPorGerar } from '../PorGerar'
import { ListaDeEventos } from '../pecas'
import { ChipDoPrazo } from '../prazo'
import type { PropsDaAba } from '../useCentral'
import { ListaDeMensagens } from './GrupoDeMensagens'
import { useEsperados } from './useEsperados'

type ComEventos = PropsDaAba & { eventos: EventoEsocial[] }

const prazo = (evento: EventoEsocial) => <ChipDoPrazo evento={evento} />

/**
 * A count of zero draws nothing, title and buttons included. The count is passed apart from the
 * children because what they show may be grouped: refusals use the total of events, not the number
 * of groups.
 */
const Bloco = (props: { titulo: string; quantos: number; acoes?: ReactNode; children: ReactNode }) =>
  props.quantos > 0 && (
    <SecaoDaPagina>
      <CartaoTitulo acoes={props.acoes}>
        {props.titulo} ({props.quantos})
      </CartaoTitulo>
      {props.children}
    </SecaoDaPagina>
  )

/**
 * Without permission to act there is no button at all, so callers need not test podeAgir for it.
 */
const Pedir = ({ central, acao, eventos, children }: ComEventos & { acao: string; children: ReactNode }) =>
  central.podeAgir && (
    <Botao variante={acao === 'aprovar' ? 'primario' : 'secundario'} onClick={() => central.pedir(acao, eventos)}>
      {children}
    </Botao>
  )

function Rascunhos({ central, eventos }: ComEventos) {
  const { ids, marca } = useMarcados()
  // Marks are held by id and matched against the current drafts, so an id whose event has left the
  // list is neither counted nor sent.
  const marcados = eventos.filter(({ id }) => ids.has(id))
  const acoes = (
    <div className="flex flex-wrap gap-2">
      {marcados.length > 0 && (
        <Pedir central={central} acao="descartar" eventos={marcados}>
          Descartar os marcados
        </Pedir>
      )}
      <Pedir central={central} acao="aprovar" eventos={marcados.length ? marcados : eventos}>
        {marcados.length ? `Aprovar os marcados (${marcados.length})` : 'Aprovar todos'}
      </Pedir>
    </div>
  )
  // Used only when the user can act, since marking serves nothing but the two buttons above.
  const caixa = ({ id, codigo, rotulo }: EventoEsocial) => (
    <CaixaDaLinha rotulo={`Marcar o ${codigo} de ${rotulo}`} {...marca(id)} />
  )
  return (
    <Bloco titulo="Esperam a sua aprovação" quantos={eventos.length} acoes={acoes}>
      <ListaDeEventos
        eventos={eventos}
        aoAbrir={central.abrirEvento}
        extra={({ avisos }) => !!avisos?.length && `${pluralizar(avisos.length, 'ponto', 'pontos')} a conferir`}
        prazo={prazo}
        acao={central.podeAgir ? caixa : undefined}
      />
    </Bloco>
  )
}

/** O governo quer-os nas duas empresas, e o sistema não monta a admissão por transferência com afastamento. */
function AfastamentosQuePassam({ central, passam }: PropsDaAba & { passam: readonly AfastamentoQuePassa[] }) {
  // The import inside typeof exists for types alone and is erased, so the call is checked against
  // the server action without bringing its code here. The leave is identified by the transfer plus
  // its chave.
  const informar = ({ transferencia, chave }: AfastamentoQuePassa) =>
    pedirAoEsocial<typeof import('../../pessoas/transferencia/servidor/afastamentoInformado.acao')>({
      acao: 'afastamentoInformado',
      transferenciaId: transferencia.id,
      chave,
    })
  return (
    <Bloco titulo="Afastamentos que passam de uma transferência" quantos={passam.length}>
      <ul className={LISTA}>
        {passam.map(um => {
          // One transfer can carry more than one leave, hence the two-part key below.
          const { chave, ficha, transferencia, oQueHouve } = um
          // The order matters: origin first, destination second. The function is passed detached
          // from central, so it must not depend on this.
          const [de, para] = [transferencia.empresaOrigemId, transferencia.empresaDestinoId].map(central.nomeDaEmpresa)
          return (
            <Linha
              key={`${transferencia.id} ${chave}`}
              apoio={`Estes eventos não saem por aqui. Informe no site do eSocial: em ${de}, o início do afastamento; em ${para}, o afastamento em curso, retificando a admissão por transferência (S-2200), e depois o término.`}
              acoes={
                <JaInformei central={central} oQue={`O afastamento de ${ficha.nome}`} informar={() => informar(um)} />
              }
            >
              <span className="font-medium">{ficha.nome}</span>: {oQueHouve}, e passou de {de} para {para} em{' '}
              {diaBr(transferencia.dtTransf)}.
            </Linha>
          )
        })}
      </ul>
    </Bloco>
  )
}

/**
 * A code outside the catalogue gets 0 and sorts ahead of the positive groups. Ties are settled by
 * code and then by name.
 */
const grupoDe = ({ codigo }: EventoEsocial) => doCatalogo(codigo)?.grupo ?? 0

/** Os que têm prazo curto não podem sumir atrás de milhares de remunerações. */
const naOrdemDeEnvio = (a: EventoEsocial, b: EventoEsocial) =>
  grupoDe(a) - grupoDe(b) || compararTexto(a.codigo, b.codigo) || compararTexto(a.rotulo, b.rotulo)

export function AbaPedeAcao({ central }: PropsDaAba) {
  const { abertos, ambiente, abrirEvento, porGerar } = central
  // Feeds the retry phrases and stays out of the summary's memo, so the passing of time does not
  // regroup the events.
  const agora = paraISO(useAgora())
  // Sorting happens before grouping, and on the copy made by filter, so the central's array keeps
  // its order.
  const resumo = useMemo(
    () => resumoDoPedeAcao(abertos.filter(evento => evento.ambiente === ambiente).sort(naOrdemDeEnvio)),
    [abertos, ambiente],
  )
  const { rejeitados, rascunhos, dependencias, passageiras, aCaminho, marcados } = resumo
  // The complement of the filter above: an open event is either in the summary or in this list.
  const deOutroAmbiente = abertos.filter(evento => evento.ambiente !== ambiente)
  // The block shows all of these events, but the button sends just the ones that can still be
  // discarded, so its number may be smaller than the one in the title.
  const descartaveis = deOutroAmbiente.filter(evento => aindaSeDescarta(evento))
  // Looks among all the open events, not only those of the current ambiente.
  const esperados = useEsperados(dependencias, abertos)
  const { passam, carregando, erro } = useAfastamentosQuePassam(central)
  // Zero counts become false and are filtered out before joining. With aCaminho 0 and marcados 1
  // the text is just "1 evento aprovado espera o dia em que o governo o recebe."; with both at
  // zero it is empty.
  const andando = [
    aCaminho > 0 && `${pluralizar(aCaminho, 'evento está', 'eventos estão')} a caminho do governo.`,
    marcados > 0 &&
      `${marcados === 1 ? '1 evento aprovado espera o dia em que o governo o recebe' : `${marcados} eventos aprovados esperam o dia em que o governo os recebe`}.`,
  ]
    .filter(Boolean)
    .join(' ')
  // The empty panel waits for the leaves to finish loading, or it could announce that nothing is
  // pending and then be contradicted. The progress text has one place at a time: the hint inside
  // the panel, or a paragraph when there are blocks to show.
  return (
    <>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os afastamentos de quem se transferiu')} />}
      {resumo.nada && !porGerar.length && !passam.length && !carregando ? (
        <Painel>
          <Vazio
            icone={<CircleCheck aria-hidden />}
            titulo="Nada pede ação"
            dica={andando || 'Os rascunhos e as recusas aparecem aqui. Nada vai ao governo sem a sua aprovação.'}
          />
        </Painel>
      ) : (
        andando && <p className="text-sm text-slate-600">{andando}</p>
      )}
      <Bloco titulo="Falta dado para gerar" quantos={porGerar.length}>
        <ListaDoPorGerar central={central} eventos={porGerar} />
      </Bloco>
      <Bloco titulo="Recusados pelo governo" quantos={resumo.totalRejeitados}>
        <ListaDeMensagens
          grupos={rejeitados}
          aoAbrir={abrirEvento}
          acoes={({ eventos }) => (
            <Pedir central={central} acao="reenviar" eventos={eventos}>
              Reenviar
            </Pedir>
          )}
        />
      </Bloco>
      <AfastamentosQuePassam central={central} passam={passam} />
      <Rascunhos central={central} eventos={rascunhos} />
      <Bloco titulo="Esperam outro evento" quantos={dependencias.length}>
        <ListaDeEventos
          eventos={dependencias}
          prazo={prazo}
          aoAbrir={abrirEvento}
          extra={e => fraseDaEspera(e, esperados)}
        />
      </Bloco>
      <Bloco
        titulo="O sistema vai tentar de novo"
        quantos={passageiras.length}
        acoes={
          <Pedir central={central} acao="tentarAgora" eventos={passageiras}>
            Tentar agora
          </Pedir>
        }
      >
        <ListaDeEventos
          eventos={passageiras}
          prazo={prazo}
          aoAbrir={abrirEvento}
          extra={e => fraseDaRetentativa(e, agora)}
        />
      </Bloco>
      <Bloco
        titulo="Ficaram em outro ambiente"
        quantos={deOutroAmbiente.length}
        acoes={
          descartaveis.length > 0 && (
            <Pedir central={central} acao="descartar" eventos={descartaveis}>
              Descartar todos
            </Pedir>
          )
        }
      >
        <ListaDeEventos
          eventos={deOutroAmbiente}
          aoAbrir={abrirEvento}
          extra={e => `Gerado em: ${nomeDoAmbiente(e.ambiente)}. Só segue se a empresa voltar para lá.`}
        />
      </Bloco>
    </>
  )
}
