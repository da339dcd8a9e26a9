/*
 * Last step before an accepted proposal becomes a contract: it joins the proposal's plan with the
 * client's contracts, posts and terminations, and proposes a start, a post to continue in and a
 * company. The person's corrections live in the parent, coming in as `respostas` and going out
 * through `aoResponder`, and each render works everything out again from them. Nothing is written
 * here; `aoConfirmar` receives the final decision.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { travaDoContadorLigada } from '@/data/gravacao/contador'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { dizerOQueContinua, termosQueContinuam } from '@/faturamento/contratos/termosQueContinuam'
import { valorDoMesDoContrato } from '@/faturamento/contratos/valorDoMes'
import type { Contrato } from '@/faturamento/tipos'
import { empresaSemProposta, empresasAtivas, FALTA_A_EMPRESA } from './empresaDoContrato'
import {
  avisoDosOutrosContratos,
  avisosDosQuePassaram,
  contratoQueOPostoTinha,
  oQueOClienteJaTem,
} from './oQueOClienteJaTem'
import { comOClienteDoContrato, planoDoContrato, valoresDosAnosAceitos } from './planoDoContrato'

/**
 * Hint under the date field, showing what the first month will cost. A start of 2025-03-17 gives
 * the month 2025-03; if `proRata` holds 15 of 31 days, the text puts "15 de 31 dias, " before the
 * amount. Without `proRata` only the month and the amount appear.
 */
function primeiroMes(contrato: Omit<Contrato, 'id'>, inicio: Dia): string {
  const mes = inicio.slice(0, 7)
  const { valorCentavos, proRata } = valorDoMesDoContrato(contrato, mes)
  const dias = proRata ? `${proRata.dias} de ${proRata.diasNoMes} dias, ` : ''
  return `${mesBr(mes)}: ${dias}${formatarCentavos(valorCentavos)}`
}

/** O que a pessoa já mudou do que a tela propõe. */
export interface RespostasNaTela {
  /**
   * An absent field means the person has not touched it, so the screen's own proposal applies. An
   * empty `inicio` is different: the date was cleared.
   */
  inicio?: Dia
  continua?: boolean
  empresaId?: string
}

export interface DecididoNaTela {
  inicio: Dia
  /**
   * Empty when the contract is to have a new post.
   */
  continuaNoPostoId: string
  /**
   * May be empty when the screen had no need to ask for the company.
   */
  empresaId: string
}

interface Props {
  propostaId: string
  clienteIdDoLead?: string
  respostas: RespostasNaTela
  aoResponder: (respostas: RespostasNaTela) => void
  criando: boolean
  aoConfirmar: (decidido: DecididoNaTela) => void
  aoCancelar: () => void
}

/** O que a proposta não diz e só quem a vendeu sabe: desde quando, se substitui outro contrato e se é o mesmo posto. */
export function ConfirmarContrato(props: Props) {
  const { propostaId, clienteIdDoLead = '', respostas, aoResponder, criando, aoConfirmar, aoCancelar } = props
  // A lista das propostas não traz o papel aceito, de que saem o lugar e o valor de cada ano.
  const daProposta = useDoc('propostas', propostaId)
  const clientes = useColecaoConferida('clientes')
  // Depends on the clients' list, so its answer is provisional until that read ends; the waiting
  // screen below covers that time.
  const existe = (id: string) => clientes.data.some(cliente => cliente.id === id)
  const proposta = daProposta.data && comOClienteDoContrato(daProposta.data, clienteIdDoLead, existe)
  // A cleared date counts as no answer here, so the plan falls back to its own start instead of
  // working with an empty one.
  const plano = planoDoContrato(proposta, hoje(), { inicio: respostas.inicio || undefined })
  // A refused plan leaves both undefined. The hooks below must run on every render, so they get
  // empty values rather than an early return.
  const { contrato, posto: postoNovo } = plano.recusa === undefined ? plano : {}
  const doCliente = onde('clienteId', '==', contrato?.clienteId ?? '')
  const contratos = useColecaoConferida('contratos')
  const postos = useColecaoConferida('postos', doCliente)
  const encerramentos = useColecaoConferida('contratos_encerramentos')
  const empresas = useColecaoConferida('empresas')
  // `??` keeps a cleared date empty, where `||` would put the proposed one back while the person
  // is still editing. The empty value is what triggers the error below.
  const inicio = respostas.inicio ?? contrato?.vigenciaInicio ?? ''
  // Leaves out any contract born of this same proposal, so that it is not taken for something the
  // client already had.
  const outros = contratos.data.filter(({ propostaOrigemId }) => propostaOrigemId !== propostaId)
  // Compares with the plan's start, not with the field, so a cleared date does not upset the
  // search for the post.
  const { emVigor, posto, continuaNele } = oQueOClienteJaTem(
    {
      contratos: outros.filter(({ clienteId }) => clienteId === contrato?.clienteId),
      postos: postos.data,
      encerramentos: encerramentos.data,
    },
    contrato?.vigenciaInicio ?? '',
    postoNovo?.nome ?? '',
  )
  // The person's answer beats the suggestion, and `??` lets an explicit "no" stand. Without a post
  // found there is nothing to continue in, whatever was answered.
  const continua = !!posto && (respostas.continua ?? continuaNele)
  // Exists only while continuing. Unticking the box removes the terms carried over and may bring
  // back the question about the company.
  const anterior = continua ? contratoQueOPostoTinha(posto, outros) : undefined
  // The contract's own company comes first, then the one that can be deduced from the previous
  // contract or the company list.
  const semEscolha = contrato?.empresaId || empresaSemProposta(anterior, undefined, empresas.data)
  // A deduced company wins over a chosen one. If the person picks a company and then ticks the
  // post whose old contract settles it, the pick stays in `respostas` but is not used.
  const empresaId = semEscolha || respostas.empresaId || ''
  // Asks only when nothing settles it and there are at least two active companies to choose from.
  const pedeEmpresa = !semEscolha && empresasAtivas(empresas.data).length > 1
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    inicio: !inicio && 'Escreva o primeiro dia de serviço.',
    empresaId: pedeEmpresa && !empresaId && FALTA_A_EMPRESA,
  }))

  // Kept apart because both returns show it: a refusal or a failed read still has a way out.
  const cancelar = (
    <Botao variante="secundario" disabled={criando} onClick={aoCancelar}>
      Cancelar
    </Botao>
  )
  // Joins all six reads, since a proposal made from only some of them could miss a contract or a
  // post.
  const leitura = estadoDasLeituras(daProposta, contratos, postos, encerramentos, empresas, clientes)
  // Has to stay after the last hook. Past this point the plan is known to hold a contract.
  if (leitura.carregando || leitura.erro || plano.recusa !== undefined)
    return (
      <>
        <AguardarLeitura leitura={leitura} oQue="o que o cliente já tem">
          <p role="alert">{plano.recusa}</p>
        </AguardarLeitura>
        {cancelar}
      </>
    )

  const { numero, valorMensalCentavos, valoresAceitosPorAno } = plano.contrato
  const travado = travaDoContadorLigada()
  const termos = anterior && termosQueContinuam(anterior)
  // With the lock on, the withholdings are taken out of the sentence about what carries over; the
  // other terms remain.
  const continuam = termos && dizerOQueContinua(anterior, travado ? { ...termos, retencoes: undefined } : termos)
  // The filter drops empty warnings. Each text also serves as its React key, so two equal warnings
  // would clash.
  const avisos = [
    avisoDosOutrosContratos(emVigor, inicio),
    ...avisosDosQuePassaram(
      plano.contrato.clienteId,
      { contratos: outros, encerramentos: encerramentos.data },
      clientes.data,
      inicio,
    ),
  ].filter(Boolean)
  const dosAnos = valoresDosAnosAceitos(proposta!)
  // Pending errors stop here and `aoConfirmar` is not called. The values sent are the ones worked
  // out above, not the raw answers.
  const confirmar = () =>
    cobrarErros() || aoConfirmar({ inicio, continuaNoPostoId: continua ? posto.id : '', empresaId })
  return (
    <>
      <p>
        Cria o contrato {numero} de {formatarCentavos(valorMensalCentavos!)}/mês
        {continua ? '.' : ' e o posto com as funções da proposta.'}
      </p>
      {dosAnos && (
        <p>
          {dosAnos}
          {valoresAceitosPorAno &&
            ' O contrato nasce com um valor só: mude-o nele quando o ano virar (fica escrito na observação).'}
        </p>
      )}
      <CampoForm
        label="Primeiro dia de serviço"
        error={erros.inicio}
        hint={inicio && primeiroMes(plano.contrato, inicio)}
      >
        <CampoData value={inicio} aoMudar={inicio => aoResponder({ ...respostas, inicio })} />
      </CampoForm>
      {posto && (
        <LinhaDeMarcar
          checked={continua}
          disabled={criando}
          aoMudar={continua => aoResponder({ ...respostas, continua })}
        >
          Continuar no posto {posto.nome}, que já existe
        </LinhaDeMarcar>
      )}
      {continuam && <p>{continuam}</p>}
      {pedeEmpresa && (
        <CampoForm label="Empresa que executa" required error={erros.empresaId}>
          <Selecao
            vazio="Escolha a empresa"
            opcoes={empresasAtivas(empresas.data)}
            value={empresaId}
            aoEscolher={empresaId => aoResponder({ ...respostas, empresaId })}
          />
        </CampoForm>
      )}
      {avisos.map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      <div className="flex gap-2">
        <Botao disabled={criando} onClick={confirmar}>
          {criando ? 'Criando…' : 'Confirmar'}
        </Botao>
        {cancelar}
      </div>
    </>
  )
}
