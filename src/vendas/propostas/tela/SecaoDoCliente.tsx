/*
 * Draws the part of the proposal form that says who the offer is for, where the service happens,
 * and how long the contract and the offer last. Values are read straight from form and no copy is
 * kept here, so an edit goes up as a partial change through mudar and comes back as new props; the
 * company alone goes through its own callback. The basic props and the whole-number reader are
 * exported because the sibling sections build on them.
 */
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { VALIDADE_MAXIMA } from '../papelEnviado'
import type { FormularioDaProposta } from '../salvarProposta'
import { PRAZO_MAXIMO } from '../valoresPorAno'

export interface PropsDaSecao {
  form: FormularioDaProposta
  /**
   * Takes just the fields that change. Nested values such as supervisor or estrutura are sent
   * whole, already rebuilt by the caller, so a section should not send half of one.
   */
  mudar: (mudanca: Partial<FormularioDaProposta>) => void
}

interface Props extends PropsDaSecao {
  /**
   * Kept apart from mudar: this section reports the chosen id and does not write empresaId itself.
   */
  escolherEmpresa: (id: string) => void
  erros: ErrosPorCampo<'clienteId'>
  clientes: readonly Cliente[]
  /**
   * Inactive ones are left out of the options, except the one already in form.empresaId, so a
   * proposal made with it still shows its company. A missing ativo counts as active.
   */
  empresas: readonly Empresa[]
  leads: readonly Oportunidade[]
  /** Falta a quem não pode cadastrar clientes. */
  criarCliente?: () => void
  /**
   * Disables the create button while true, so a second click cannot ask for the same client again.
   */
  criando: boolean
}

/**
 * Reads typed text as a whole number from 0 to maximo: '12.6' gives 13, '-4' gives 0, and 'abc'
 * gives 0 because NaN falls to the || 0. With the default limit, '100000' gives 99999. Zero can
 * come out even where the input says min 1; the fields show it as blank, which lets the user clear
 * one and type again.
 */
export const numeroInteiro = (texto: string, maximo = 99_999): number =>
  Math.min(maximo, Math.max(0, Math.round(Number(texto)) || 0))

/**
 * The new client's name is asked for while clienteId is empty and criarCliente was given. A name
 * made only of spaces keeps the button disabled.
 */
export function SecaoDoCliente(props: Props) {
  const { form, mudar, escolherEmpresa, erros, clientes, empresas, leads, criarCliente, criando } = props
  return (
    <SecaoDaPagina>
      <SecaoDoFormulario id="cliente" titulo="Para quem é">
        <GradeDoFormulario>
          <CampoForm label="Cliente" required error={erros.clienteId}>
            <Selecao
              ordenar
              vazio="Ainda não é cliente"
              opcoes={clientes}
              value={form.clienteId}
              aoEscolher={clienteId => mudar({ clienteId })}
            />
          </CampoForm>
          {!form.clienteId && criarCliente && (
            <GrupoForm label="Nome do cliente novo" hint="O cadastro nasce com o que o lead já diz dele.">
              <div className="flex gap-2">
                <CampoTexto
                  aria-label="Nome do cliente novo"
                  value={form.clienteNome ?? ''}
                  aoMudar={clienteNome => mudar({ clienteNome })}
                />
                <Botao variante="secundario" disabled={criando || !form.clienteNome?.trim()} onClick={criarCliente}>
                  Criar cliente
                </Botao>
              </div>
            </GrupoForm>
          )}
          <CampoForm label="Lead" hint="O que houver com a proposta fica contado nele.">
            <Selecao
              ordenar
              vazio="Nenhum"
              opcoes={leads}
              value={form.oportunidadeId}
              aoEscolher={oportunidadeId => mudar({ oportunidadeId })}
            />
          </CampoForm>
          <CampoForm label="Empresa que faz a oferta">
            <Selecao
              vazio="A do sistema"
              opcoes={empresas.filter(({ id, ativo }) => ativo !== false || id === form.empresaId)}
              value={form.empresaId}
              aoEscolher={escolherEmpresa}
            />
          </CampoForm>
          <CampoForm label="Local do serviço">
            <CampoTexto
              value={form.local ?? ''}
              aoMudar={local => mudar({ local })}
              placeholder="Ex.: Barra da Tijuca"
            />
          </CampoForm>
          <CampoForm label="Começo do contrato">
            <CampoMes
              vazio="Quando o cliente aceitar"
              valor={form.inicioVigencia}
              aoMudar={inicioVigencia => mudar({ inicioVigencia })}
            />
          </CampoForm>
          <CampoForm label="Prazo do contrato" hint="Em meses.">
            <CampoTexto
              type="number"
              min={1}
              max={PRAZO_MAXIMO}
              value={form.prazoContratoMeses || ''}
              aoMudar={meses => mudar({ prazoContratoMeses: numeroInteiro(meses, PRAZO_MAXIMO) })}
            />
          </CampoForm>
          <CampoForm label="Validade da proposta" hint="Em dias, a contar do envio.">
            <CampoTexto
              type="number"
              min={1}
              max={VALIDADE_MAXIMA}
              value={form.validadeDias || ''}
              aoMudar={dias => mudar({ validadeDias: numeroInteiro(dias, VALIDADE_MAXIMA) })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
    </SecaoDaPagina>
  )
}
