/*
 * Lets the responsible accountant close a company's month after seeing what is still pending. The
 * competencia from the URL selects the month's closing and agenda; these, the open divergences and
 * the open lots must all be read before the checklist shows. Without a stored closing, Fechar
 * offers the action, which the server carries out; with one, a notice of who closed it and when
 * takes its place.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBrAs, mesBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { AGENDA, type ObrigacaoDaEmpresa } from '../agenda/obrigacoes'
import { useArea } from '../entrar/area'
import { conferenciaDoFechamento, regrasDoMesFechado } from '../painel/fechamento'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { BarraDeFiltros } from '../pecas/BarraDeFiltros'
import { ConfirmacaoDeAltoImpacto } from '../pecas/ConfirmacaoDeAltoImpacto'
import { filtroDaCompetencia } from '../pecas/filtroDaCompetencia'
import { useDadosDaEmpresa } from '../pecas/leituras'
import { nomeConfere } from '../pecas/nomeConfere'
import { TelaDaCentral } from '../pecas/TelaDaCentral'
import { useFiltrosDaUrl } from '../pecas/useFiltrosDaUrl'
import { useLotesEmAberto } from '../publicar/leiturasDaEmpresa'
import { DIVERGENCIAS, FECHAMENTOS } from '../valores/tipos'
import { type FechamentoDoContador, recusaDoFechamento } from './mesFechado'

const fecharMes = noServidor<typeof import('./servidor/contabilFecharMes.funcao')>('contabilFecharMes')

/**
 * The rule text is the React key, so each list needs distinct sentences.
 */
const Regras = ({ titulo, regras }: { titulo: string; regras: string[] }) => (
  <div className="text-sm text-slate-700">
    <CartaoTitulo>{titulo}</CartaoTitulo>
    <ul className="list-disc space-y-1 pl-5">
      {regras.map(regra => (
        <li key={regra}>{regra}</li>
      ))}
    </ul>
  </div>
)

/**
 * The key of company and month remounts it, so a name typed to confirm one closing can't carry
 * over to another.
 */
function Fechar({ competencia }: { competencia: Mes }) {
  const { orgId, empresaId, empresaNome, empresaCnpj, responsavel } = useArea()
  const [nomeDigitado, setNomeDigitado] = useState('')
  const { indo, erro, rodar } = useAcaoDaCentral()
  // Responsibility comes first: another accountant gets that reason whatever the month. A falsy
  // answer from recusaDoFechamento opens the form.
  const impede = responsavel ? recusaDoFechamento(competencia, hoje()) : 'Só o contador responsável fecha o mês.'
  // This return must stay below the hooks, since React needs the same ones in each render.
  if (impede) return <p className="text-sm text-slate-600">{impede}</p>
  // The button stays disabled until the typed name matches the company's, and the name also goes
  // to the server with the request.
  return (
    <>
      <ConfirmacaoDeAltoImpacto nome={empresaNome} cnpj={empresaCnpj} valor={nomeDigitado} mudar={setNomeDigitado} />
      <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      <div className="flex flex-wrap items-center gap-3 text-sm text-slate-600">
        <BotaoDaCentral
          ocupado={!!indo}
          disabled={!nomeConfere(nomeDigitado, empresaNome)}
          onClick={() =>
            rodar('fechar', () => fecharMes({ orgId, empresaId, competencia, nomeDigitado }), 'fechar o mês')
          }
        >
          Fechar {mesBr(competencia)}
        </BotaoDaCentral>
        Um mês fechado não se reabre.
      </div>
    </>
  )
}

export function FechamentoDoMes() {
  const { orgId, empresaId, vinculo } = useArea()
  const daUrl = useFiltrosDaUrl('fechamento', vinculo.empresas)
  const { competencia, barra } = filtroDaCompetencia(daUrl.filtros)
  const doMes = onde('competencia', '==', competencia)
  const fechados = useDadosDaEmpresa<FechamentoDoContador>(FECHAMENTOS, orgId, empresaId, doMes)
  const agenda = useDadosDaEmpresa<ObrigacaoDaEmpresa>(AGENDA, orgId, empresaId, doMes)
  // The filter has no month, so an open divergence from another month counts too.
  const divergencias = useDadosDaEmpresa(DIVERGENCIAS, orgId, empresaId, onde('situacao', '==', 'aberta'))
  const lotes = useLotesEmAberto()
  const { carregando, erro } = estadoDasLeituras(fechados, agenda, divergencias, lotes)
  // Splits the open lots in two: with 5, of which 2 await approval, 3 count as drafts. Any other
  // situacao falls among the drafts.
  const esperando = lotes.dados.filter(({ situacao }) => situacao === 'aguardando_aprovacao').length
  const itens = conferenciaDoFechamento({
    obrigacoesDoMes: agenda.dados,
    divergenciasAbertas: divergencias.dados.length,
    rascunhosAbertos: lotes.dados.length - esperando,
    aguardandoAprovacao: esperando,
  })
  // Undefined when the month has no closing, which is what brings up Fechar.
  const [fechado] = fechados.dados
  // Before the readings end, or after one fails, the checklist stays hidden, since empty data
  // would look like nothing pending. An item with ok null gets no badge. Pending items only
  // inform: Fechar doesn't receive them, so they don't disable its button.
  return (
    <TelaDaCentral tela="fechamento" erro={erro}>
      <BarraDeFiltros {...daUrl} {...barra} />
      {carregando && <Esqueleto linhas={4} altura="h-12" />}
      {!carregando && !erro && (
        <>
          <AvisoDaCentral tom="ok">
            {fechado && `Mês fechado em ${dataHoraBrAs(fechado.fechadoEm)}, por ${fechado.fechadoPorNome}.`}
          </AvisoDaCentral>
          <ul className="cartao flex flex-col gap-3 text-sm text-slate-900">
            {itens.map(({ id, texto, ok, detalhe }) => (
              <li key={id} className="grid grid-cols-[1fr_max-content] items-start gap-3">
                <div>
                  <ComApoio apoio={[detalhe]}>{texto}</ComApoio>
                </div>
                {ok !== null && <Selo tom={ok ? 'ok' : 'atencao'}>{ok ? 'Em dia' : 'Pendente'}</Selo>}
              </li>
            ))}
          </ul>
          <Cartao className="grid gap-4 md:grid-cols-2">
            <Regras titulo="O mês fechado trava" regras={regrasDoMesFechado.trava} />
            <Regras titulo="Não trava" regras={regrasDoMesFechado.naoTrava} />
          </Cartao>
          {!fechado && <Fechar key={empresaId + competencia} competencia={competencia} />}
        </>
      )}
    </TelaDaCentral>
  )
}
