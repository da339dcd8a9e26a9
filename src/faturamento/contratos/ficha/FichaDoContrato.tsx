/*
 * Puts together the page of one contract: title with status and monthly value, the tab selector,
 * the chosen tab and the edit window. Access to money decides which tabs exist and whether
 * invoices are read at all. Invoices and service orders are read once here and handed to the tabs
 * that use them, so switching tabs keeps the same readings. The summary tab sends its issue
 * buttons back through gestoDe, which either opens another tab or the edit window.
 */
import { onde } from '@nuvem/cliente/banco'
import { ArrowLeft, Pencil } from 'lucide-react'
import { useState } from 'react'
import { lerOrdem } from '@/campo/ordens/leituraDaOrdem'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { cuidaDoFaturamento } from '../../direitos'
import { ROTULOS_DA_SITUACAO } from '../colunasDosContratos'
import { JanelaDoContrato } from '../formulario/JanelaDoContrato'
import type { AcaoDaPendencia } from '../pendenciasDoContrato'
import { AbaDaOperacao } from './AbaDaOperacao'
import { AbaDaVigencia } from './AbaDaVigencia'
import { AbaDoFinanceiro } from './AbaDoFinanceiro'
import { AbaDoResumo } from './AbaDoResumo'
import { LinhaDoTempo } from './LinhaDoTempo'
import type { PropsDaAba } from './pecas'

/**
 * Tabs marked `doDinheiro` are left out for users who do not handle billing. `as const` keeps each
 * `valor` as a literal so the Aba type can be derived from this list.
 */
const ABAS = [
  { valor: 'resumo', rotulo: 'Resumo' },
  { valor: 'financeiro', rotulo: 'Financeiro', doDinheiro: true },
  { valor: 'operacao', rotulo: 'Operação' },
  { valor: 'vigencia', rotulo: 'Vigência e documentos', doDinheiro: true },
  { valor: 'tempo', rotulo: 'Linha do tempo' },
] as const

type Aba = (typeof ABAS)[number]['valor']

/**
 * Tells which tab resolves each pending action. The Record type makes the compiler demand an entry
 * when a new action is added; 'editar' is excluded because it opens a window instead of a tab.
 */
const ABA_DA_ACAO: Record<Exclude<AcaoDaPendencia, 'editar'>, Aba> = {
  reajuste: 'financeiro',
  faturas: 'financeiro',
  faturar: 'financeiro',
  operacao: 'operacao',
  documentos: 'vigencia',
  encerramento: 'vigencia',
}

export function FichaDoContrato({ aoVoltar, ...props }: PropsDaAba & { aoVoltar: () => void }) {
  const { contrato, leitura, cliente } = props.lido
  const { ator } = useAuth()
  const [aba, setAba] = useState<Aba>('resumo')
  const [editando, setEditando] = useState(false)
  // False while there is no `ator`, so money tabs and the invoice reading stay off until the user
  // is known.
  const veDinheiro = !!ator && cuidaDoFaturamento(ator)
  // The 'editar' permission is not enough alone: the user must also handle billing or hold one of
  // the two named roles.
  const edita = !!ator && atorPode(ator, 'editar') && (veDinheiro || temPapel(ator, 'Operacional', 'RH'))
  // The hook has to run on every render, so users without access to money get semColecao in place
  // of the collection name instead of a skipped call.
  const faturas = useCollection(veDinheiro ? 'faturas' : semColecao, onde('contratoId', '==', contrato.id))
  const guardadas = useCollection('ordens_servico', onde('contratoId', '==', contrato.id))
  // Stored orders pass through lerOrdem before reaching the operation and timeline tabs, which
  // therefore share one converted list.
  const ordens = guardadas.data.map(lerOrdem)
  // Tests for the key with `in` because only some entries of the literal union have `doDinheiro`;
  // reading it directly would not type-check.
  const abas = ABAS.filter(uma => veDinheiro || !('doDinheiro' in uma))

  // Returns a handler, or null when this user cannot carry out the action; the summary then shows
  // the issue without a button.
  function gestoDe(acao: AcaoDaPendencia) {
    // Stricter than the Editar button in the header, which needs only `edita`: a user in one of
    // the two roles without billing access sees that button but gets no handler here.
    if (acao === 'editar') return edita && veDinheiro ? () => setEditando(true) : null
    // Checks against the filtered `abas`, not ABAS. For a user without billing access, 'faturas'
    // points to 'financeiro', which is absent from the list, so the result is null; 'operacao'
    // still yields a handler.
    return abas.some(({ valor }) => valor === ABA_DA_ACAO[acao]) ? () => setAba(ABA_DA_ACAO[acao]) : null
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo={`${contrato.numero} · ${cliente}`}
        subtitulo={
          <>
            <Selo tom={leitura.alerta ? 'atencao' : leitura.situacao === 'ativo' ? 'ok' : 'neutro'}>
              {ROTULOS_DA_SITUACAO[leitura.situacao]}
            </Selo>{' '}
            {formatarCentavos(contrato.valorMensalCentavos ?? 0)} por mês
          </>
        }
        acoes={
          <>
            <Botao variante="secundario" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar}>
              Todos os contratos
            </Botao>
            {edita && (
              <Botao variante="secundario" icone={<Pencil aria-hidden size={16} />} onClick={() => setEditando(true)}>
                Editar
              </Botao>
            )}
          </>
        }
      />
      <Segmentos rotulo="Partes da ficha" valor={aba} opcoes={abas} aoMudar={setAba} />
      {aba === 'resumo' && <AbaDoResumo {...props} gestoDe={gestoDe} />}
      {aba === 'financeiro' && <AbaDoFinanceiro {...props} faturas={faturas} />}
      {(aba === 'operacao' || aba === 'tempo') && guardadas.erro && (
        <Aviso>{mensagemDeErro(guardadas.erro, 'ler as ordens de serviço do contrato')}</Aviso>
      )}
      {aba === 'tempo' && faturas.erro && <Aviso>{mensagemDeErro(faturas.erro, 'ler as faturas do contrato')}</Aviso>}
      {aba === 'operacao' && <AbaDaOperacao {...props} ordens={ordens} />}
      {aba === 'vigencia' && <AbaDaVigencia {...props} />}
      {aba === 'tempo' && <LinhaDoTempo lido={props.lido} faturas={faturas.data} ordens={ordens} />}
      {editando && (
        <JanelaDoContrato contrato={contrato} cadastros={props.cadastros} aoFechar={() => setEditando(false)} />
      )}
    </Pagina>
  )
}
