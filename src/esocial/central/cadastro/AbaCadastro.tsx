/*
 * Shows the company's employer tables as rows, where each can be generated, altered or opened,
 * followed by what is still missing in its registration. AbaCadastro reads the events and the
 * table lines, works out which tables the company needs and hands the full event list to each
 * LinhaDaTabela. The row then picks the event that represents it in the current environment.
 * Generating only asks the server; the row changes when the events it receives do.
 */
import { onde } from '@nuvem/cliente/banco'
import { Check, CircleDashed, Clock, TriangleAlert } from 'lucide-react'
import { useMemo, useState } from 'react'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import { mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { type LinhaDeTabelaDoEsocial, lotacoesDaEmpresa } from '../../empregador/lotacao'
import { pendenciasDaEmpresaNoEsocial } from '../../empregador/prontidao'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { localDaCorrecao } from '../../montagem/local'
import type { EventoEsocial } from '../../tipos'
import { rotuloDoEvento } from '../../vocabulario'
import { textoDaSituacao } from '../frases'
import { LinkDeCorrecao } from '../LinkDeCorrecao'
import { ListaDePendencias } from '../ListaDePendencias'
import { maisNovoPrimeiro } from '../mensagens'
import { LinhaDePasso } from '../pecas'
import { juntarPendencias } from '../pendencias'
import type { PropsDaAba } from '../useCentral'
import { useTabelasDoEmpregador } from './useTabelasDoEmpregador'

/**
 * One row to show. codLotacao is filled only for S-1020, which has a row per lotação; it is also
 * part of the React key, since those rows share the same codigo.
 */
interface Tabela {
  codigo: string
  codLotacao?: string
}

/**
 * Whatever is neither accepted nor rejected, such as a draft or a queued event, gets the clock.
 * The const assertions keep each tom a literal type, which the spread into LinhaDePasso relies on.
 */
function aspectoDe(evento: EventoEsocial | undefined) {
  if (!evento) return { tom: 'neutro', icone: <CircleDashed size={16} /> } as const
  if (evento.situacao === 'aceito') return { tom: 'ok', icone: <Check size={16} /> } as const
  if (evento.situacao === 'rejeitado') return { tom: 'decidir', icone: <TriangleAlert size={16} /> } as const
  return { tom: 'agir', icone: <Clock size={16} /> } as const
}

/**
 * Missing parts are dropped before joining, so no stray separator appears. An accepted event with
 * receipt 1.2 in the falso environment and no iniValid gives the situation text, then "recibo 1.2
 * (ensaio)".
 */
function resumoDe(evento: EventoEsocial): string {
  const desde = mesBr(evento.entrada?.iniValid)
  const recibo = evento.recibo && `recibo ${evento.recibo}${evento.ambiente === 'falso' ? ' (ensaio)' : ''}`
  return [textoDaSituacao(evento), desde && `vale desde ${desde}`, recibo].filter(Boolean).join(' · ')
}

function LinhaDaTabela({ central, codigo, codLotacao, eventos }: PropsDaAba & Tabela & { eventos: EventoEsocial[] }) {
  const { empresa, ambiente, podeAgir, abrirEvento } = central
  const avisar = useToast()
  const [gerando, setGerando] = useState(false)
  // For S-1000 and S-1005 codLotacao is undefined on both sides, so the strict comparison still
  // matches. The filter yields a new array, which matters because sort works in place and eventos
  // is shared by all the rows.
  const versoes = eventos
    .filter(e => e.codigo === codigo && e.ambiente === ambiente && e.referencia?.codLotacao === codLotacao)
    .sort(maisNovoPrimeiro)
  // An open event wins over an accepted one even when it is older, so work in progress is not
  // hidden. If no version is open or accepted, the row reads as not generated.
  const evento = versoes.find(estaEmAberto) ?? versoes.find(({ situacao }) => situacao === 'aceito')

  async function gerar() {
    setGerando(true)
    // Both outcomes are handled inside then, so a refused request becomes a toast instead of an
    // exception and the line that frees the button still runs.
    await pedirAoEsocial<typeof import('../../eventos/servidor/gerar.acao')>({
      acao: 'gerar',
      empresaId: empresa.id,
      codigo,
      referencia: codLotacao ? { tipo: 'lotacao', codLotacao } : { tipo: 'empresa' },
    }).then(
      () => avisar(`${codigo} gerado. Nada vai ao governo sem aprovação na aba Pede ação.`, 'success'),
      erro => avisar(mensagemDoErroDoEsocial(erro), 'error'),
    )
    setGerando(false)
  }

  // The second button makes the same request under either label; only an accepted event turns
  // "Gerar" into "Alterar". Opening needs an event but not podeAgir.
  const acoes = (
    <div className="flex gap-2">
      {evento && (
        <Botao variante="fantasma" aria-label={`Abrir o ${codigo}`} onClick={() => abrirEvento(evento)}>
          Abrir
        </Botao>
      )}
      {podeAgir && (
        <Botao variante="secundario" disabled={gerando || ambiente === 'desligado'} onClick={gerar}>
          {evento?.situacao === 'aceito' ? `Alterar o ${codigo}` : `Gerar o ${codigo}`}
        </Botao>
      )}
    </div>
  )
  return (
    <LinhaDePasso {...aspectoDe(evento)} titulo={`${rotuloDoEvento(codigo)} ${codLotacao ?? ''}`} acao={acoes}>
      {evento ? resumoDe(evento) : 'Ainda não foi gerado por este sistema neste ambiente.'}
    </LinhaDePasso>
  )
}

export function AbaCadastro({ central }: PropsDaAba) {
  const { empresa } = central
  const eventos = useTabelasDoEmpregador(empresa.id)
  const linhas = useCollection<LinhaDeTabelaDoEsocial & { id: string }>(
    COLECOES_DO_ESOCIAL.tabelas,
    onde('empresaId', '==', empresa.id),
  )
  // Must stay above the early returns below: React requires the same hooks in the same order on
  // every render, including those that end in the error or the skeleton.
  const pendencias = useMemo(() => pendenciasDaEmpresaNoEsocial(empresa, linhas.data), [empresa, linhas.data])
  // Errors are tested before loading, so if one read fails while the other is still pending, the
  // message shows at once.
  if (eventos.erro || linhas.erro) return <ErroComTentar mensagem="Não foi possível ler o cadastro da empresa." />
  if (eventos.carregando || linhas.carregando) return <Esqueleto linhas={4} altura="h-12" />
  // A company with filialDe gets no S-1000 row. One without it and with two lotações gets four
  // rows: S-1000, S-1005 and two S-1020.
  const tabelas: Tabela[] = [
    ...(empresa.esocial?.filialDe ? [] : [{ codigo: 'S-1000' }]),
    { codigo: 'S-1005' },
    ...lotacoesDaEmpresa(empresa, linhas.data).map(({ codigo }) => ({ codigo: 'S-1020', codLotacao: codigo })),
  ]
  return (
    <>
      <SecaoDaPagina>
        <CartaoTitulo
          acoes={<LinkDeCorrecao atalho={localDaCorrecao.empresa(empresa.id)}>Ficha da empresa</LinkDeCorrecao>}
        >
          A empresa no governo
        </CartaoTitulo>
        <p className="text-sm text-slate-600">
          Os dados saem da ficha da empresa. Depois de aceitos, uma correção na ficha gera uma alteração; uma mudança
          com data, uma linha nova, que vale desse mês em diante.
        </p>
        <div className="mt-1 divide-y divide-slate-100">
          {tabelas.map(tabela => (
            <LinhaDaTabela
              key={tabela.codigo + tabela.codLotacao}
              central={central}
              {...tabela}
              eventos={eventos.data}
            />
          ))}
        </div>
      </SecaoDaPagina>
      {pendencias.length > 0 && (
        <SecaoDaPagina>
          <CartaoTitulo>O que falta</CartaoTitulo>
          <ListaDePendencias pendencias={juntarPendencias([], pendencias)} />
        </SecaoDaPagina>
      )}
    </>
  )
}
