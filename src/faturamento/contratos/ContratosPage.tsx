/*
 * Lists the contracts with indicators, search, filters and printing, and gives way to a contract's
 * own page when one is open. useContratos supplies the contracts and the registers; the page adds
 * client names, sorts, keeps the companies in view, and passes the result through
 * useListaFiltrada. The open contract comes from useRegistroAberto rather than local state, so a
 * link can lead straight to it. The indicators and the 'recorte' filter share the same keys, which
 * is what lets a click on an indicator filter the list.
 */
import { FileSignature, Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { TELAS_DOS_CAMPOS } from '@/data/contador/mapeamentos'
import { chavesDe } from '@/data/empresa/chavesDe'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoAoLer } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel } from '@/data/papel/abrir'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { atorPode } from '@/sessao/permissoes/ator'
import { FaixaDaCentral } from '@/shell/contador/FaixaDaCentral'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { cuidaDoFaturamento } from '../direitos'
import { COLUNAS_DOS_CONTRATOS, ROTULOS_DA_SITUACAO } from './colunasDosContratos'
import { FichaDoContrato } from './ficha/FichaDoContrato'
import { JanelaDoContrato } from './formulario/JanelaDoContrato'
import { FILTROS_DOS_CONTRATOS, type FiltroDosContratos, resumoDosContratos } from './leituraDosContratos'
import { type LinhaDoContrato, papelDosContratos } from './papelDosContratos'
import { DIAS_DE_AVISO_DO_FIM } from './pendenciasDoContrato'
import { useContratos } from './useContratos'

const FILTROS = [
  { campo: 'cliente', rotulo: 'Cliente', de: ({ cliente }: LinhaDoContrato) => cliente },
  {
    campo: 'situacao',
    rotulo: 'Situação',
    de: ({ leitura }: LinhaDoContrato) => ROTULOS_DA_SITUACAO[leitura.situacao],
  },
  {
    campo: 'recorte',
    // Gives a list and not a single value, because a contract can fit several cuts at once, such
    // as being in force and having an overdue invoice.
    de: (linha: LinhaDoContrato) =>
      chavesDe(FILTROS_DOS_CONTRATOS).filter(recorte => FILTROS_DOS_CONTRATOS[recorte](linha)),
  },
] as const

/**
 * Each id is a key of FILTROS_DOS_CONTRATOS, since the page uses it as the value of the 'recorte'
 * filter. The type holds the two together.
 */
function indicadoresDe(linhas: readonly LinhaDoContrato[]): (Indicador & { id: FiltroDosContratos })[] {
  const { vivos, critica, vencem, reajuste, vencidas, mensalCentavos, vencidoCentavos } = resumoDosContratos(linhas)
  return [
    { id: 'vivos', rotulo: 'Em vigor', valor: vivos, apoio: `${formatarCentavos(mensalCentavos)} por mês` },
    { id: 'critica', rotulo: 'Exigem ação', valor: critica, tom: critica ? 'grave' : undefined },
    { id: 'vencem', rotulo: 'Vigência no fim', valor: vencem, apoio: `vencida ou em ${DIAS_DE_AVISO_DO_FIM} dias` },
    { id: 'reajuste', rotulo: 'A reajustar', valor: reajuste },
    { id: 'vencidas', rotulo: 'Com fatura vencida', valor: vencidas, apoio: formatarCentavos(vencidoCentavos) },
  ]
}

export function ContratosPage() {
  const { ator } = useAuth()
  const notify = useToast()
  const marca = useMarcaDoFinanceiro()
  const { pertenceEmpresa } = useEmpresa()
  const { aberto: pedido, abrir, voltar } = useRegistroAberto('contrato')
  const { lidos, cadastros, ...leitura } = useContratos()
  const { carregando, erro } = leitura
  const [criando, setCriando] = useState(false)
  const { gravar } = useGravacao()
  // O contrato novo abre já com a empresa, se é uma só.
  const criar = useDepoisDeLer(estadoAoLer('os contratos', leitura), () => {
    // Runs only once the reading is done, so the window mounts with the registers already loaded.
    setCriando(true)
    return null
  })

  const todas = useMemo(() => {
    const clientes = mapaPorId(cadastros.clientes)
    // map produces a new array, so sorting it leaves the one from useContratos as it was. A
    // contract whose client is not found stays in the list with a dash for a name.
    return lidos
      .map(lido => ({ ...lido, cliente: clientes.get(lido.contrato.clienteId)?.nome ?? '—' }))
      .sort((a, b) => compararTexto(a.contrato.numero, b.contrato.numero))
  }, [lidos, cadastros.clientes])
  // Kept apart from todas on purpose: the company in view narrows the list, the indicators and the
  // print, but not the search for the contract opened by link.
  const linhas = todas.filter(({ contrato }) => pertenceEmpresa(contrato.empresaId))
  const lista = useListaFiltrada(linhas, {
    nomeDoItem: ['contrato', 'contratos'],
    busca: 'Cliente, número ou objeto…',
    nomeDe: ({ cliente }) => cliente,
    // The number and the description join the searchable text, so a contract can be found without
    // knowing the client.
    extraDe: ({ contrato }) => `${contrato.numero} ${contrato.descricao ?? ''}`,
    filtros: FILTROS,
  })
  const { recorte } = lista.escolhidos

  function imprimir() {
    // Prints the rows left after search and filters, not the whole list. abrirPapel returns a
    // message when there is something to tell, and that is shown as an error.
    const recado = abrirPapel(papelDosContratos(lista.visiveis, marca, hoje(), ator?.nome), 'a lista de contratos')
    if (recado) notify(recado, 'error')
  }

  // Looks in todas, so a contract of a company outside the current selection still opens. While
  // loading, it waits instead of deciding that the contract does not exist.
  const aberto = !carregando && todas.find(({ contrato }) => contrato.id === pedido)
  // The key makes React mount a new page when the id changes, so no local state passes from one
  // contract to the next.
  if (aberto) return <FichaDoContrato key={pedido} lido={aberto} cadastros={cadastros} aoVoltar={voltar} />

  return (
    <TelaDeLista
      titulo="Contratos"
      subtitulo="O que foi combinado com cada cliente, e o que pede atenção."
      acoes={
        !carregando &&
        linhas.length > 0 && (
          <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
            Imprimir
          </Botao>
        )
      }
      novo={
        !!ator &&
        cuidaDoFaturamento(ator) &&
        atorPode(ator, 'inserir') && {
          texto: 'Novo contrato',
          // The opening goes through gravar because criar may have to wait for the reading.
          aoClicar: () => void gravar(criar, 'abrir um contrato novo'),
        }
      }
      leitura={leitura}
      oQue="os contratos"
      vazio={{
        icone: <FileSignature />,
        titulo: 'Nenhum contrato cadastrado',
        dica: 'É do contrato que saem a fatura de cada mês, as retenções e o efetivo dos postos.',
      }}
      antes={
        <AntesDaLista>
          <Indicadores
            itens={indicadoresDe(linhas).map(item => ({
              ...item,
              ativo: recorte === item.id,
              // A second click on the active indicator clears the filter: with 'vencem' chosen,
              // clicking it again sets recorte to empty.
              aoClicar: () => lista.filtrar({ recorte: recorte === item.id ? '' : item.id }),
            }))}
          />
        </AntesDaLista>
      }
      lista={lista}
      semAchados="Nenhum contrato com esses filtros."
      columns={COLUNAS_DOS_CONTRATOS}
      getRowId={({ contrato }) => contrato.id}
      aoAbrir={({ contrato }) => abrir(contrato.id)}
    >
      <FaixaDaCentral alcance="contratos" tela={TELAS_DOS_CAMPOS.contratos} />
      {pedido && !carregando && !erro && <Aviso>O contrato deste link não existe, ou o seu acesso não o mostra.</Aviso>}
      {criando && <JanelaDoContrato contrato={null} cadastros={cadastros} aoFechar={() => setCriando(false)} />}
    </TelaDeLista>
  )
}
