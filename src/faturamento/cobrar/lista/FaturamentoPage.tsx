/*
 * Puts together the accounts receivable screen: it reads a window of recent invoices and the
 * contracts, narrows them to the selected company, and shows either the entries or the receipts
 * and arrears. The address supplies the starting filters, and a changed link starts the screen
 * over. Older resolved invoices stay out until the user asks for them, so the screen must tell an
 * empty company from one whose invoices are merely outside the window. Permissions decide which
 * actions appear.
 */
import { BellRing, Plus, ReceiptText } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useChaveDoLink, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { EventosEmAberto } from '@/eventos/livros/EventosEmAberto'
import { ImportarPlanilha } from '@/financeiro/importar/ImportarPlanilha'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { atorPode } from '@/sessao/permissoes/ator'
import { FilaDeAprovacoes } from '../../aprovar/FilaDeAprovacoes'
import { recortarCentralPorEmpresa } from '../../central/recortarCentralPorEmpresa'
import { useFaturasDaJanela } from '../../fatura/useFaturasDaJanela'
import { FormularioDaFatura } from '../../receber/FormularioDaFatura'
import { JanelaDaRegua } from '../configurar/JanelaDaRegua'
import { FaturarMesAgora } from './FaturarMesAgora'
import { filtrosDoEndereco, SO_AS_ABERTAS } from './filtrarContasAReceber'
import { Lancamentos } from './Lancamentos'
import { RecebimentosEAtraso } from './RecebimentosEAtraso'

const ABAS = { lancamentos: 'Lançamentos', recebimentos: 'Recebimentos e atraso' }

const MESES_A_VISTA = 24

/**
 * A different key makes React discard ContasAReceber and mount it anew, so going from ?id=a to
 * ?id=b takes the filters from the new address. Without it, state from the previous link could
 * survive.
 */
export const FaturamentoPage = () => <ContasAReceber key={useChaveDoLink('id', 'f')} />

function ContasAReceber() {
  const { ator } = useAuth()
  const { empresaSelecionada: empresaId } = useEmpresa()
  const { config, carregadoDoBanco } = useParametrosDP()
  const [filtros, setFiltros] = useFiltrosDaTela(filtrosDoEndereco(useParametrosDaUrl()[0]))
  const [aba, irPara] = useVistaDaTela('aba', ABAS)
  // Goes only from false to true; the full reading lasts until the component is mounted again.
  const [pediuInteira, setPediuInteira] = useState(false)
  // One state for both dialogs, so they can't be open together.
  const [janela, setJanela] = useState<'nova' | 'regua'>()
  // Counts the current month among the 24, hence 1 - 24 = -23: in March 2025 the window starts at
  // "2023-04". The cut to 7 characters leaves year and month.
  const desde = somarMeses(hoje(), 1 - MESES_A_VISTA).slice(0, 7)
  const janelaLida = useFaturasDaJanela(desde, pediuInteira)
  const dosContratos = useCollection('contratos')
  const [{ faturas: todas, fora }, { data: contratos }] = [janelaLida, dosContratos]
  // Only faturas is narrowed to the company; todas remains whole and is what FaturarMesAgora
  // receives further down.
  const { faturas } = useMemo(
    () => recortarCentralPorEmpresa({ empresaId, contratos, faturas: todas }),
    [empresaId, contratos, todas],
  )
  // Sem nenhuma entre as lidas, só a conta das antigas diz se a empresa já teve alguma.
  const nenhumaLida = faturas.every(({ exclusao }) => exclusao)
  // An undefined fora means the count of older invoices hasn't arrived. It matters only when
  // nothing usable was read, an empty list included, and the reading isn't complete; with one
  // valid invoice in hand there is no need to wait.
  const contando = nenhumaLida && !janelaLida.inteira && fora === undefined
  // Takes a complete reading or a count of exactly 0. If fora is 12, the entries list is shown,
  // with the notice offering to load the rest.
  const nenhumaAinda = nenhumaLida && (janelaLida.inteira || fora === 0)
  // The pending count joins as one more reading, so "Nenhuma fatura ainda" doesn't flash before
  // the answer is known.
  const leitura = estadoDasLeituras(janelaLida, dosContratos, { carregando: contando, erro: null })
  const fechar = () => setJanela(undefined)
  const edita = !!ator && atorPode(ator, 'editar')

  // Not enough alone for "Nova fatura", which sits inside acoes and so needs edita too; the
  // empty-state hint makes the same double test. The month notice asks only for insere.
  const insere = !!ator && atorPode(ator, 'inserir')

  // Replaces the filters instead of adding to them, so an old search can't hide the chosen
  // customer's open invoices, then moves to the tab that uses them.
  function verAsDoCliente(clienteId: string) {
    setFiltros({ ...SO_AS_ABERTAS, clienteId })
    irPara('lancamentos')
  }

  // The rules button waits for the parameters to come from the database, because the dialog
  // receives the stored rules when it opens.
  const acoes = edita && (
    <>
      <OutrasAcoes>
        <Botao
          variante="secundario"
          icone={<BellRing aria-hidden size={16} />}
          disabled={!carregadoDoBanco}
          onClick={() => setJanela('regua')}
        >
          Régua de cobrança: {config.cobrancaAutomatica?.ativo ? 'ligada' : 'desligada'}
        </Botao>
        <ImportarPlanilha lado="receber" />
      </OutrasAcoes>
      {insere && (
        <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setJanela('nova')}>
          Nova fatura
        </Botao>
      )}
    </>
  )
  // The month notice waits for a good reading, as it is worked out from contracts and invoices
  // together. The dialogs are mounted only while open, so closing one throws away its local state.
  return (
    <Pagina>
      <TituloDaPagina titulo="Contas a Receber" subtitulo="O que os clientes devem e o que já pagaram." acoes={acoes} />
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
        <Segmentos rotulo="Visões do Contas a Receber" valor={aba} opcoes={ABAS} aoMudar={irPara} />
        {insere && !leitura.carregando && !leitura.erro && (
          <AntesDaLista
            naFila
            tituloDosAvisos="Falta faturar o mês"
            avisos={<FaturarMesAgora contratos={contratos} faturas={todas} />}
          />
        )}
        <EventosEmAberto lado="receber" />
      </div>
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        {aba === 'recebimentos' ? (
          <RecebimentosEAtraso faturas={faturas} aoEscolher={verAsDoCliente} />
        ) : nenhumaAinda ? (
          <Painel>
            <Vazio
              icone={<ReceiptText />}
              titulo="Nenhuma fatura ainda"
              dica={`Elas saem dos contratos, em "A faturar"${edita && insere ? ', ou daqui, em "Nova fatura"' : ''}.`}
            />
          </Painel>
        ) : (
          <Lancamentos faturas={faturas} filtros={filtros} setFiltros={setFiltros} />
        )}
      </AguardarLeitura>
      {!!fora && (
        <Aviso
          gravidade="info"
          acoes={
            <Botao variante="secundario" onClick={() => setPediuInteira(true)}>
              Carregar todas
            </Botao>
          }
        >
          {pluralizar(fora, 'fatura já resolvida', 'faturas já resolvidas')}, de antes de {mesBr(desde)},{' '}
          {fora === 1 ? 'ficou' : 'ficaram'} fora desta tela.
        </Aviso>
      )}
      <FilaDeAprovacoes />
      {janela === 'nova' && <FormularioDaFatura aoFechar={fechar} />}
      {janela === 'regua' && <JanelaDaRegua guardada={config.cobrancaAutomatica} aoFechar={fechar} />}
    </Pagina>
  )
}
