/*
 * Shows, in the lead panel, how far the lead is on the way from proposal to contract and what is
 * still missing. The proposal and the client are read by the ids kept on the lead; while either is
 * loading, failed or not on the device, the component stops at a message. After that,
 * `passoDaProposta` turns the lead and proposal into a step, and that step picks the dot's colour,
 * the heading and the links at the foot. The contract can be created here once the proposal is
 * accepted, a client is known and the user may both insert and edit.
 */
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { corDoPonto, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { CriarContratoDaProposta, fraseDoContrato } from '../../aceite/CriarContratoDaProposta'
import { numeroDoContrato } from '../../aceite/planoDoContrato'
import { numeroDaProposta, type PassoDaProposta, passoDaProposta } from '../propostaDoLead'

/**
 * Typed over the union of steps, so a new step in `passoDaProposta` without a tone here fails to
 * compile.
 */
const TOM_DO_PASSO: Record<PassoDaProposta['passo'], Tom> = {
  'sem-proposta': 'neutro',
  'ganho-sem-proposta': 'atencao',
  'proposta-em-andamento': 'aCaminho',
  'aceita-sem-contrato': 'atencao',
  'contrato-criado': 'ok',
}

/** O caminho do lead até o contrato, e o que falta nele. */
export function PropostaDoLead({ lead }: { lead: Oportunidade }) {
  const { ator } = useAuth()
  const notify = useToast()
  const podeCriar = !!ator && atorPode(ator, 'inserir') && atorPode(ator, 'editar')
  const { propostaId, clienteId, etapa } = lead
  const daProposta = useDoc('propostas_em_lista', propostaId)
  const doCliente = useDoc('clientes', clienteId)
  const { data: proposta } = daProposta
  const { data: cliente } = doCliente
  // Waits for both reads, since a proposal still loading would look like a missing one further
  // down. The early returns sit below the hooks, which must run in the same order on each render.
  if (daProposta.carregando || doCliente.carregando)
    return <p className="text-sm text-slate-600">Carregando a proposta…</p>
  // O que não deu para ler não é o que não existe: outra proposta tomaria o lugar da que o lead já tem.
  const erro = daProposta.erro ?? doCliente.erro
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a proposta e o cliente deste lead')} />
  // Without this stop, the missing data would fall through to the sentences saying that the
  // proposal or client may have been deleted.
  if (daProposta.semCopia || doCliente.semCopia)
    return <Aviso>Sem sinal, a proposta e o cliente deste lead não estão neste aparelho.</Aviso>

  const { passo, rotulo, detalhe, link } = passoDaProposta(lead, proposta)
  // `||` rather than `??`, so a total of 0 also gives way to the accepted one: 0 in `valores` and
  // 250000 in `aceite` gives 250000. With neither, 0 hides the price.
  const valor = proposta?.valores?.totalMensalCentavos || proposta?.aceite?.totalMensalCentavos || 0
  const aceita = proposta?.status === 'Aceita' || !!proposta?.aceite
  // Holds the proposal itself instead of true, so the JSX below can pass it on already narrowed to
  // non-null.
  const paraContratar = aceita && passo !== 'contrato-criado' && proposta
  const temCliente = !!(clienteId || proposta?.clienteId)
  // Decides only whether the link to the contracts page appears: with the creation offered here,
  // an accepted proposal doesn't need it.
  const criaAqui = paraContratar && temCliente && podeCriar
  const cadastrar = (
    <LinkDeRota to={`/app/clientes?doLead=${encodeURIComponent(lead.id)}`}>Cadastrar cliente</LinkDeRota>
  )
  return (
    <div className="flex flex-col gap-3 text-sm text-slate-700">
      <div className="flex items-start gap-2">
        <span aria-hidden className={`mt-1.5 size-2 shrink-0 rounded-full ${corDoPonto[TOM_DO_PASSO[passo]]}`} />
        <div>
          <p className="font-medium text-slate-900">
            {rotulo}
            {passo === 'contrato-criado' && proposta && ` — ${numeroDoContrato(proposta)}`}
          </p>
          {detalhe && <p>{detalhe}</p>}
        </div>
      </div>
      {proposta && (
        <div>
          <p className="font-medium text-slate-900">
            {numeroDaProposta(proposta.numero) ? `Proposta nº ${proposta.numero}` : 'Proposta'}
          </p>
          <p>{[proposta.status, valor > 0 && `${formatarCentavos(valor)}/mês`].filter(Boolean).join(' · ')}</p>
        </div>
      )}
      {propostaId && !proposta && <p>A proposta ligada a este lead não foi encontrada (pode ter sido excluída).</p>}
      {cliente ? (
        <p>
          Cliente cadastrado: {cliente.nome} · <LinkDeRota to="/app/clientes">Abrir clientes</LinkDeRota>
        </p>
      ) : clienteId ? (
        <p>O cliente ligado a este lead não foi encontrado (pode ter sido excluído). {cadastrar}</p>
      ) : (
        (etapa === 'Ganhou' || aceita) && (
          <p>Falta cadastrar o cliente. O cadastro abre preenchido com os dados deste lead. {cadastrar}</p>
        )
      )}
      {paraContratar &&
        (temCliente ? (
          podeCriar && (
            <CriarContratoDaProposta
              proposta={paraContratar}
              clienteIdDoLead={clienteId}
              aoCriar={contrato => notify(fraseDoContrato(contrato))}
            />
          )
        ) : (
          <p>Cadastre o cliente primeiro: o contrato precisa dele.</p>
        ))}
      <p className="flex flex-wrap gap-x-4 gap-y-1">
        {passo === 'sem-proposta' && <LinkDeRota to={link}>Gerar proposta</LinkDeRota>}
        {passo === 'contrato-criado' && <LinkDeRota to={link}>Abrir o contrato</LinkDeRota>}
        {(passo === 'ganho-sem-proposta' || (passo === 'aceita-sem-contrato' && !criaAqui)) && (
          <LinkDeRota to="/app/contratos">Abrir contratos</LinkDeRota>
        )}
        {propostaId && <LinkDeRota to="/app/propostas">Abrir propostas</LinkDeRota>}
      </p>
    </div>
  )
}
