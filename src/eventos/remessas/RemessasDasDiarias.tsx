import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import { FileUp, Printer, Trash2 } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { lerComValores } from '@/data/leituras/umaVez'
import { useLeitura } from '@/data/leituras/useLeitura'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { corDoTexto, Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useContasQuePagam } from '@/financeiro/remessa/useContasQuePagam'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { nomeDoEvento } from '../agenda/alertas'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import { useEmissoraDosEventos } from '../noite/useEmissoraDosEventos'
import { segundaViaDaRemessaDoEvento } from '../pagar/segundaVia'
import type { RemessaDeEvento } from '../tiposDaNoite'
import { acaoDaRemessa, fraseDaRemessa, oQueAvisar } from './agirNaRemessa'
import { papelDoComprovante, quemPagou } from './comprovante'
import {
  contagemDaRemessa,
  diariasDe,
  fraseDaContagem,
  nomeDaRemessa,
  type PresencasPorId,
  pixDaRemessa,
  valorPagoDaDiaria,
} from './estadoDasDiarias'
import { lerDiariasDaRemessa } from './lerDiariasDaRemessa'
import { ehDaMesmaConta } from './lerRetornoCnab240'
import { PixDaRemessa } from './PixDaRemessa'
import {
  perguntarDaExclusao,
  perguntarDaLiquidacao,
  perguntarDasCanceladas,
  perguntarDoCancelamento,
} from './perguntasDasRemessas'
import { ResultadoDoRetorno } from './ResultadoDoRetorno'
import { resumoPorCasa } from './resumoPorCasa'
import type { RespostaDaRemessa, ResultadoDoRetorno as Resultado } from './servidor/acaoDaRemessa.funcao'

const SITUACOES: Readonly<Record<RemessaDeEvento['status'], { nome: string; tom: Tom }>> = {
  gerada: { nome: 'gerada', tom: 'atencao' },
  paga: { nome: '✓ liquidada', tom: 'ok' },
  conciliada: { nome: 'conciliada — todo Pix com desfecho', tom: 'ok' },
  cancelada: { nome: 'cancelada', tom: 'neutro' },
}

/** As diárias da remessa, por casa; sem as ter todas à mão, o nome que ela recebeu. */
function oQuePaga(remessa: RemessaDeEvento, presencas: PresencasPorId): string {
  const diarias = diariasDe(remessa.presencaIds, presencas)
  if (diarias.length < remessa.presencaIds.length) return remessa.eventoNome
  return resumoPorCasa(
    diarias.map(diaria => ({
      data: diaria.data,
      localNome: diaria.localNome,
      valorCentavos: valorPagoDaDiaria(remessa, diaria),
    })),
  ).rotuloCurto
}

/** Nula enquanto falta à mão a diária de um Pix de que o banco nada disse. */
function contagemAMao(remessa: RemessaDeEvento, presencas: PresencasPorId) {
  const pix = [...pixDaRemessa(remessa)]
  const sabe = pix.every(([etiqueta, ids]) => remessa.conciliacao?.[etiqueta] || ids.every(id => presencas.has(id)))
  return pix.length && sabe ? contagemDaRemessa(remessa, presencas) : null
}

function Conciliacao({ remessa, presencas }: { remessa: RemessaDeEvento; presencas: PresencasPorId }) {
  const contagem = contagemAMao(remessa, presencas)
  const parados = contagem && contagem.recusadosParados + contagem.atencao > 0
  const semDesfecho = contagem && remessa.conciliadoEm && contagem.aguardando + contagem.semResposta > 0
  const partes = [
    remessa.conciliadoEm ? 'conciliação' : 'sem retorno do banco',
    contagem && fraseDaContagem(contagem),
    'ver Pix a Pix',
  ]
  return (
    <span className={`text-left whitespace-normal ${corDoTexto[parados ? 'grave' : semDesfecho ? 'atencao' : 'info']}`}>
      {partes.filter(Boolean).join(' · ')}
    </span>
  )
}

async function lerNoitesDaRemessa(remessa: RemessaDeEvento) {
  const diarias = await lerDiariasDaRemessa(remessa)
  const eventoIds = diarias.flatMap(({ eventoId }) => eventoId || [])
  return { diarias, eventos: mapaPorId(await lerComValores('eventos', CAMPO_ID, eventoIds)) }
}

function EventosDaRemessa({ remessa }: { remessa: RemessaDeEvento }) {
  const { atual } = useLeitura(remessa.id, () => lerNoitesDaRemessa(remessa))
  if (!atual) return <Esqueleto linhas={2} />
  if (!atual.valor) return <Aviso>Não consegui ler as diárias desta remessa. Feche e abra de novo.</Aviso>
  const { diarias, eventos } = atual.valor
  const noites = [...agruparPor(diarias, ({ eventoId, data, localNome }) => eventoId || `${data} ${localNome}`)]
    .map(([chave, dela]) => {
      const { data, localNome } = dela[0]!
      const evento = eventos.get(chave)
      const nome = (evento ? nomeDoEvento(evento) : localNome) || 'Evento sem nome'
      const centavos = dela.reduce((soma, diaria) => soma + valorPagoDaDiaria(remessa, diaria), 0)
      return { chave, data, nome, quantas: dela.length, centavos }
    })
    .sort((a, b) => a.data.localeCompare(b.data))
  if (!noites.length) return <p className="text-sm text-slate-600">Nenhuma diária desta remessa foi encontrada.</p>
  return (
    <ul className="divide-y divide-slate-200 text-sm">
      {noites.map(({ chave, data, nome, quantas, centavos }) => (
        <li key={chave} className="flex flex-wrap justify-between gap-x-4 py-1.5">
          <span>
            {diaBr(data)} · {nome}
          </span>
          <span className="tabular-nums">
            {quantas} diária(s) · {formatarCentavos(centavos)}
          </span>
        </li>
      ))}
    </ul>
  )
}

export function RemessasDasDiarias({ dados }: { dados: DadosDosEventos }) {
  const { ator } = useAuth()
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const { emissora } = useEmissoraDosEventos()
  const { data: empresas } = useCollection('empresas')
  const { contas } = useContasQuePagam()
  const seletor = useRef<HTMLInputElement>(null)
  const [aberta, setAberta] = useState('')
  const [vendoPix, setVendoPix] = useState('')
  const [retorno, setRetorno] = useState<Resultado | null>(null)
  const { gravar, gravando } = useGravacao({ frase: fraseDaRemessa })
  const administra = !!ator && temPapel(ator, 'Admin') && atorPode(ator, 'editar')

  const presencas = useMemo(() => mapaPorId(dados.presencas), [dados.presencas])
  const remessas = useMemo(
    () => dados.remessas.toSorted((a, b) => (paraMs(b.criadoEm) ?? 0) - (paraMs(a.criadoEm) ?? 0) || b.nsa - a.nsa),
    [dados.remessas],
  )
  const canceladas = remessas.filter(({ status }) => status === 'cancelada')
  const detalhada = remessas.find(({ id }) => id === vendoPix)

  async function dizer(resposta: Promise<RespostaDaRemessa>) {
    const feito = await resposta
    for (const texto of oQueAvisar(feito)) notify(texto, 'error')
    return feito.frase
  }

  const importar = (arquivo: File) =>
    gravar(async () => {
      const conteudo = await arquivo.arrayBuffer().then(decodificarTexto, (erro: Error) => {
        const porque = erro?.message || 'leitura recusada pelo navegador'
        throw recusa(`Não consegui abrir o arquivo "${arquivo.name}": ${porque}.`)
      })
      const resposta = await acaoDaRemessa({ acao: 'importar', nomeArquivo: arquivo.name, conteudo })
      setRetorno(resposta.retorno ?? null)
      return resposta.frase
    }, 'dar baixa pelo retorno (nada foi marcado na remessa — importe de novo)')

  const agir = (
    perguntar: (remessa: RemessaDeEvento) => Promise<boolean>,
    acao: 'cancelar' | 'liquidar' | 'apagar',
    oQue: string,
    remessa: RemessaDeEvento,
  ) =>
    void gravar(
      async () => ((await perguntar(remessa)) ? dizer(acaoDaRemessa({ acao, remessaId: remessa.id })) : null),
      oQue,
      `${acao}:${remessa.id}`,
    )

  const apagarCanceladas = () =>
    void gravar(
      async () =>
        (await perguntarDasCanceladas(canceladas)) ? dizer(acaoDaRemessa({ acao: 'apagarCanceladas' })) : null,
      'apagar todas as canceladas',
    )

  const baixarDeNovo = (remessaId: string) =>
    void gravar(
      async () => {
        const { conteudo, nomeArquivo } = await segundaViaDaRemessaDoEvento({ remessaId })
        baixarArquivoDeTexto(conteudo, nomeArquivo)
        return `Arquivo ${nomeArquivo} baixado de novo. Só o suba se ele ainda não foi ao banco.`
      },
      'baixar o arquivo',
      `baixar:${remessaId}`,
    )

  async function imprimir(remessa: RemessaDeEvento) {
    // Aberta ainda no clique: depois da leitura, o navegador a bloquearia.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    // Com duas contas da empresa no mesmo banco, o arquivo não diz de qual saiu.
    const [conta, outra] = contas.filter(({ bancoCodigo, cnpj }) =>
      ehDaMesmaConta(remessa, { bancoCodigo, cnpjPagador: limparDocumento(cnpj) }),
    )
    try {
      const papel = papelDoComprovante({
        remessa,
        presencas: mapaPorId(await lerDiariasDaRemessa(remessa)),
        prestadores: mapaPorId(dados.prestadores),
        marca: marcaDaEmpresa(quemPagou(remessa, empresas, emissora), identidade),
        contaQuePaga: conta && !outra ? `ag ${conta.agencia} · c/c ${conta.conta}` : '',
      })
      if (!papel) throw recusa('Nenhuma diária foi paga por esta remessa.')
      const problema = abrirPapel(papel, 'o comprovante', janela)
      if (problema) notify(problema, 'error')
    } catch (erro) {
      janela?.close()
      notify(mensagemDeErro(erro, 'montar o comprovante'), 'error')
    }
  }

  function acoesDa(remessa: RemessaDeEvento): AcaoDoMenu[] {
    const espera = remessa.status === 'gerada'
    return [
      {
        id: 'comprovante',
        rotulo: 'Comprovante',
        icone: <Printer aria-hidden size={16} />,
        aoClicar: () => void imprimir(remessa),
      },
      ...(espera
        ? [{ id: 'baixar', rotulo: 'Baixar o arquivo de novo', aoClicar: () => baixarDeNovo(remessa.id) }]
        : []),
      ...(espera && administra
        ? [
            {
              id: 'liquidar',
              rotulo: 'Liquidar',
              aoClicar: () => agir(perguntarDaLiquidacao, 'liquidar', 'dar baixa na remessa', remessa),
            },
            {
              id: 'cancelar',
              rotulo: 'Cancelar',
              perigo: true,
              aoClicar: () => agir(perguntarDoCancelamento, 'cancelar', 'cancelar a remessa', remessa),
            },
          ]
        : []),
      ...(administra
        ? [
            {
              id: 'apagar',
              rotulo: 'Apagar este registro',
              perigo: true,
              aoClicar: () => agir(perguntarDaExclusao, 'apagar', 'apagar a remessa', remessa),
            },
          ]
        : []),
    ]
  }

  const colunas: Coluna<RemessaDeEvento>[] = [
    {
      key: 'remessa',
      header: 'Remessa',
      render: remessa => (
        <ComApoio
          apoio={[
            oQuePaga(remessa, presencas),
            `${remessa.qtdPagamentos} pagamento(s) · ${remessa.semArquivo ? '' : `pagamento em ${diaBr(remessa.data)} · `}${nomeDaRemessa(remessa)}`,
          ]}
        >
          <button
            type="button"
            aria-expanded={aberta === remessa.id}
            title="Ver os eventos desta remessa"
            className="text-left font-medium text-slate-900 underline-offset-2 hover:underline"
            onClick={() => setAberta(aberta === remessa.id ? '' : remessa.id)}
          >
            {remessa.bancoNome} · {formatarCentavos(remessa.totalCentavos)}
          </button>
        </ComApoio>
      ),
    },
    {
      key: 'situacao',
      header: 'Situação',
      render: ({ status }) => (
        <Selo tom={SITUACOES[status].tom} quebra>
          {SITUACOES[status].nome}
        </Selo>
      ),
    },
    {
      key: 'conciliacao',
      header: 'Conciliação',
      render: remessa => {
        const { id, status, conciliadoEm } = remessa
        if (!conciliadoEm && status === 'cancelada') return '—'
        return (
          <Botao
            variante="escritorio"
            title="Ver Pix a Pix: quem foi pago, recusado ou está aguardando o banco"
            onClick={() => setVendoPix(id)}
          >
            <Conciliacao remessa={remessa} presencas={presencas} />
          </Botao>
        )
      },
    },
    {
      key: 'acoes',
      header: '',
      align: 'right',
      render: remessa => (
        <MenuDeAcoes
          rotulo="Ações"
          rotuloAcessivel={`Ações da remessa ${nomeDaRemessa(remessa)}`}
          itens={acoesDa(remessa)}
        />
      ),
    },
  ]

  return (
    <div className="flex flex-col gap-4" aria-busy={gravando}>
      {administra && (
        <div className="flex flex-wrap gap-2">
          <SeletorDeArquivo
            ref={seletor}
            accept=".ret,.RET,.txt,text/plain"
            aria-label="Arquivo de retorno do banco"
            aoEscolher={([arquivo]) => void importar(arquivo)}
          />
          <Botao icone={<FileUp aria-hidden size={16} />} disabled={gravando} onClick={() => seletor.current?.click()}>
            Importar o retorno do banco
          </Botao>
          {canceladas.length > 0 && (
            <Botao
              variante="secundario"
              icone={<Trash2 aria-hidden size={16} />}
              disabled={gravando}
              onClick={apagarCanceladas}
            >
              Apagar {canceladas.length} cancelada(s)
            </Botao>
          )}
        </div>
      )}
      <DataTable
        noEndereco="remessas"
        columns={colunas}
        data={remessas}
        getRowId={({ id }) => id}
        classeDaLinha={({ status }) => status === 'cancelada' && 'apagado'}
        detalheDaLinha={remessa => remessa.id === aberta && <EventosDaRemessa remessa={remessa} />}
        emptyMessage="Nenhuma remessa de diárias ainda."
      />
      {detalhada && <PixDaRemessa remessa={detalhada} repara={administra} aoFechar={() => setVendoPix('')} />}
      {retorno && <ResultadoDoRetorno retorno={retorno} aoFechar={() => setRetorno(null)} />}
    </div>
  )
}
