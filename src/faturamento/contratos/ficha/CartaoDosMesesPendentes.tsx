/*
 * Lists the months of a contract still to be billed and creates planned invoices for the ones the
 * user ticks. The hook joins three live readings with the contract, invoices and customers from
 * the props, and hands everything to mesesPendentes. Each resulting month has either a planned
 * invoice, which makes it selectable, or an impediment shown as its detail. The ticked months go
 * to a server function, which reports how many invoices it created and how many already existed.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import type { Mes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { ControleDoFaturamento } from '../../fechamento/controle'
import type { Fatura } from '../../tipos'
import { contratoAteOEncerramento } from '../contratoSituacao'
import { mesesPendentes } from '../mesesPendentes'
import { textoDoProRata } from '../valorDoMes'
import type { PropsDaAba } from './pecas'

type Props = PropsDaAba & { faturas: readonly Fatura[] }

/**
 * Sends only the contract id and the months; the amounts shown in the card are not passed, so they
 * serve as a preview. The type import gives the call its signature without bundling server code.
 */
async function criarPrevistas(contratoId: string, competencias: Mes[]): Promise<string> {
  const criar = noServidor<typeof import('../servidor/criarPrevistasDoContrato.funcao')>('criarPrevistasDoContrato')
  const { criadas, existentes } = await criar({ contratoId, competencias })
  // Zero created is a normal outcome, not an error: it gets its own message and still counts as a
  // completed save.
  if (!criadas) return 'Nada criado — as faturas desses meses já existem.'
  // Mentioned only when the count is above zero. With 2 created and 1 existing, the user reads
  // both sentences; with 2 and 0, just the first.
  const jaHavia = existentes ? ` ${existentes} já existia(m) e não foi(ram) mexida(s).` : ''
  return `${criadas} fatura(s) prevista(s) criada(s). Confira e emita em Faturamento → A faturar.${jaHavia}`
}

/**
 * Returns either `{ erro }` or `{ meses }`. While loading, neither is filled in, and the card
 * takes the absence of both as its cue to show the skeleton. An empty `meses` is different:
 * everything was read and no month is pending.
 */
function useMesesPendentes({ lido, cadastros: { clientes }, faturas }: Props) {
  const { ator: quem } = useAuth()
  const base = useFonteDaBase()
  const medicoes = useCollection('medicoes', onde('contratoId', '==', lido.contrato.id))
  const cfgDp = useDoc<{ id: string; fechadoAte?: string } & FeriadosDoAmbiente>('config', 'dp')
  const cfgFat = useDoc<ControleDoFaturamento & { id: string }>('config', 'faturamento')
  const { carregando, erro } = juntarLeituras(medicoes, cfgDp, cfgFat)
  // All hooks are called above this early return, keeping their order stable between renders.
  // Going on with partial data would compute months without the measurements or closing locks that
  // could change the result.
  if (erro || carregando) return { erro }
  // Months are worked out from the contract after its registered closings are taken into account,
  // not from the raw record in `lido`.
  const contrato = contratoAteOEncerramento(lido.contrato, lido.encerramentos)
  const travas = { cfgDp: cfgDp.data, cfgFat: cfgFat.data }
  const calendarioUtil = calendarioDoPosto(null, cfgDp.data)
  const doContrato = { contrato, faturas, clientes, medicoes: medicoes.data }
  const dados = { ...doContrato, quem, calendarioUtil, travas, hoje: lido.hoje }
  return { meses: mesesPendentes(dados, base) }
}

/**
 * Missing parts are filtered out before joining, so a due date without pro rata gives just `vence
 * em …` with no dangling separator, and an invoice with neither gives an empty string.
 */
const detalheDa = ({ dataVencimento, proRata }: Fatura) =>
  [dataVencimento && `vence em ${diaBr(dataVencimento)}`, proRata && textoDoProRata(proRata)]
    .filter(Boolean)
    .join(' · ')

export function CartaoDosMesesPendentes(props: Props) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  // Keeps the months as ticked, even if a later reading makes one of them unavailable. It is
  // filtered against the current months before use, so it should not be sent directly.
  const [marcados, setMarcados] = useState<Mes[]>([])
  const { meses, erro } = useMesesPendentes(props)
  const podeCriar = !!ator && atorPode(ator, 'inserir')

  // Intersects the ticks with the months that still have a planned invoice. If two months are
  // ticked and one loses its `prevista` after an update, only the other is sent. The result
  // follows the order of `meses`, not the order of clicking.
  const escolhidos = (meses ?? []).flatMap(({ competencia, prevista }) =>
    prevista && marcados.includes(competencia) ? competencia : [],
  )
  // The check looks at `escolhidos` rather than `marcados`, so ticks on months that became
  // unavailable do not count as a selection. A value of false means no error.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    meses: !escolhidos.length && 'Escolha ao menos um mês para faturar.',
  }))

  async function criar() {
    // Stops before any server call when nothing valid is chosen, leaving the message on the group
    // of months.
    if (cobrarErros()) return
    // Ticks are cleared only after a successful save; on failure they stay so the user can try
    // again without choosing the months anew.
    if (await gravar(() => criarPrevistas(props.lido.contrato.id, escolhidos), 'criar as faturas previstas'))
      setMarcados([])
  }

  // Needs the 'inserir' permission and at least one month with a planned invoice. When every month
  // is impeded the button is not drawn, since there would be nothing to select.
  const botao = podeCriar && meses?.some(({ prevista }) => prevista) && (
    <Botao variante="secundario" disabled={gravando} onClick={criar}>
      {gravando ? 'Criando…' : 'Criar faturas previstas'}
    </Botao>
  )
  return (
    <Cartao>
      <CartaoTitulo acoes={botao}>Meses pendentes</CartaoTitulo>
      {erro && <Aviso>{mensagemDeErro(erro, 'ler os meses já medidos ou fechados')}</Aviso>}
      {!meses && !erro && <Esqueleto />}
      {meses?.length === 0 && <NotaDoFormulario>Nenhum mês por faturar.</NotaDoFormulario>}
      <GrupoForm label={<span className="sr-only">Meses a faturar</span>} error={erros.meses}>
        <div className="max-h-72 overflow-y-auto">
          {meses?.map(({ competencia, prevista, impedimento }) => (
            <LinhaDeMarcar
              key={competencia}
              checked={!!prevista && marcados.includes(competencia)}
              disabled={!prevista || !podeCriar}
              aoMudar={marcar =>
                setMarcados(marcar ? [...marcados, competencia] : marcados.filter(mes => mes !== competencia))
              }
              detalhe={prevista ? detalheDa(prevista) : impedimento}
            >
              {mesBr(competencia)}
              {prevista && ` · ${formatarCentavos(prevista.valorCentavos)}`}
            </LinhaDeMarcar>
          ))}
        </div>
      </GrupoForm>
    </Cartao>
  )
}
