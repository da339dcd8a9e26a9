/*
 * Edits the contract side of a record: company, role, link, status, pay, bank account, discounts
 * and additions. Every control reads the shared form and writes patches back through the record's
 * change function, so a choice in one field can carry others with it: a new role may bring its
 * salary, and a return to the earlier link brings back the data that went with it. Money is kept
 * in the form as text and converted to cents for comparison and display. Three permissions act
 * apart: editing enables the tab, full reading reveals pay and trial-period fields, and bank
 * permission unlocks the account.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { centavosDoTexto, diaBr } from '@/data/calendario/textos'
import { SelecaoDaTabela } from '@/data/tabelas/SelecaoDaTabela'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { acharCargo } from '../cargos'
import { ehContratoDeExperiencia } from '../prazos/experiencia'
import { NotaDaExperiencia } from '../prazos/NotaDaExperiencia'
import { SITUACAO_AFASTADO, SITUACAO_ATIVO, SITUACAO_DESLIGADO, SITUACAO_FERIAS } from '../situacaoDaPessoa'
import type { SituacaoDaFicha } from '../tipos'
import { ehEmpregado, rotuloDoVinculo, vinculosDoCadastro } from '../vinculo'
import { AdicionaisDaFicha } from './AdicionaisDaFicha'
import { BotaoDaDica } from './BotaoDaDica'
import { CampoDaEmpresa } from './CampoDaEmpresa'
import { CampoDoSetor } from './CampoDoSetor'
import { DiaDaFicha, TextoDaFicha } from './campos'
import { antesDaContratacao } from './contratacao'
import { DescontosDaFicha } from './DescontosDaFicha'
import { salarioEmTexto } from './formulario'
import { MudancaARegistrar } from './MudancaARegistrar'
import type { FichaAberta, PropsDaAba } from './tipos'
import { idDoCampo } from './useCursorNoCampo'

/**
 * Gives zero when the role is empty, is not in the table or has no base salary; callers treat zero
 * as having nothing to offer.
 */
const baseDoCargo = ({ parametros }: FichaAberta, cargo: string | undefined): number =>
  acharCargo(parametros.cargos, cargo)?.salarioBaseCentavos ?? 0

/** Enquanto a ficha não tem salário guardado, ele acompanha o cargo escolhido; o que alguém digitou fica. */
function trocarCargo(ficha: FichaAberta, cargo: string): void {
  const { guardada, form, mudar } = ficha
  const aVista = centavosDoTexto(form.salario)
  // The salary on screen is compared with the base of the role being left, so this must be read
  // before the change. With a base of 200000 cents and 200000 on screen, a new role paying 250000
  // brings 250000; if someone had typed 210000, it stays. A zero salary counts as unfilled, and a
  // saved non-zero one is left alone.
  const acompanha = !guardada?.salarioCentavos && (!aVista || aVista === baseDoCargo(ficha, form.cargo))
  // Role and salary go in a single patch, so the form does not pass through a state with the new
  // role and the old salary.
  mudar({ cargo, ...(acompanha && { salario: salarioEmTexto(baseDoCargo(ficha, cargo)) }) })
}

const CampoDoCargo = ({ ficha }: PropsDaAba) => {
  const cargo = ficha.form.cargo ?? ''
  // Inactive roles are hidden except the one this record already uses. A role without the ativo
  // mark counts as active, since only an explicit false excludes it.
  const cargos = ficha.parametros.cargos.filter(({ ativo, nome }) => ativo !== false || nome === cargo)
  // A role that is no longer in the table gets an option of its own; otherwise the select would
  // have no entry matching the current value.
  return (
    <CampoForm label="Cargo">
      <SelecaoComBusca id={idDoCampo('cargo')} buscar value={cargo} aoEscolher={valor => trocarCargo(ficha, valor)}>
        <option value="">Selecione…</option>
        {cargo && !cargos.some(({ nome }) => nome === cargo) && <option>{cargo}</option>}
        {cargos.map(({ nome }) => (
          <option key={nome}>{nome}</option>
        ))}
      </SelecaoComBusca>
    </CampoForm>
  )
}

/**
 * Dismissal is not among the choices, and the field itself disappears once the status is
 * SITUACAO_DESLIGADO, so this tab neither sets nor undoes it.
 */
const SITUACOES: readonly SituacaoDaFicha[] = [SITUACAO_ATIVO, SITUACAO_FERIAS, SITUACAO_AFASTADO]

function CamposDoVinculo({ ficha }: PropsDaAba) {
  const { form, guardada, mudar } = ficha
  const { vinculo = '', status } = form
  const deAntes = antesDaContratacao(guardada)
  // Gathers the current, saved and earlier links that the table does not list. The set removes
  // repeats, the loop below takes out the known ones, and what remains becomes extra options, so
  // an old value can still be shown and chosen again. Empty and undefined entries are filtered out
  // when rendering.
  const deFora = new Set([vinculo, guardada?.vinculo, deAntes?.vinculo])
  for (const { valor } of vinculosDoCadastro) deFora.delete(valor)
  function trocarVinculo(novo: string) {
    // Going back to the link held before hiring restores everything kept with it, not just the
    // name of the link.
    if (novo === deAntes?.vinculo) return mudar(deAntes)
    // Quem afinal o deixa contratado fica com a admissão que a diária tinha levado.
    mudar({ vinculo: novo, ...(deAntes && vinculo === deAntes.vinculo && { admissao: guardada?.admissao }) })
  }
  // A record without a status is displayed as active, but nothing is written until someone
  // chooses.
  return (
    <>
      <CampoDaEmpresa ficha={ficha} />
      <CampoDoCargo ficha={ficha} />
      <CampoDoSetor ficha={ficha} />
      <DiaDaFicha ficha={ficha} campo="admissao" />
      <CampoForm label="Vínculo">
        <Selecao value={vinculo} aoEscolher={trocarVinculo}>
          {[...deFora].filter(Boolean).map(valor => (
            <option key={valor}>{valor}</option>
          ))}
          {vinculosDoCadastro.map(({ valor, rotulo }) => (
            <option key={valor} value={valor}>
              {rotulo}
            </option>
          ))}
        </Selecao>
      </CampoForm>
      {status !== SITUACAO_DESLIGADO && (
        <CampoForm label="Situação">
          <Selecao value={status ?? SITUACAO_ATIVO} aoEscolher={status => mudar({ status })} opcoes={SITUACOES} />
        </CampoForm>
      )}
    </>
  )
}

/**
 * Drops what is not a digit and keeps three at most: '12a345' becomes '123'.
 */
const soNumeros = (texto: string) => texto.replace(/\D/g, '').slice(0, 3)
/**
 * Spread into the numeric fields. A prop placed after the spread wins: the advance percentage
 * swaps in its own filter, which admits a comma and five characters, so '12,345%' becomes '12,34'.
 */
const NUMERO = { inputMode: 'numeric', escrever: soNumeros } as const

/**
 * The button offering the role's salary needs a saved record. With the role unchanged, it appears
 * only when the base is higher: base 200000 against 180000 offers it, against 250000 does not.
 * After a change of role, a non-zero base that differs in either direction is offered. When
 * salarioDoCargo is set, its notice takes the place of the button.
 */
function SecaoDoPagamento({ ficha }: PropsDaAba) {
  const { form, mudar, salarioDoCargo, guardada, pode } = ficha
  const base = baseDoCargo(ficha, form.cargo)
  const salario = centavosDoTexto(form.salario)
  // Quem ganha mais do que o cargo paga combinou assim: baixar o salário só se oferece a quem troca de cargo.
  const outraBase = !!guardada && (form.cargo === guardada.cargo ? base > salario : base > 0 && base !== salario)
  // The account sits in a fieldset of its own inside the tab's, so it needs both permissions: a
  // disabled outer fieldset disables it even when pode.banco is true. The note explaining the lock
  // is shown only to those who can edit the rest.
  return (
    <SecaoDoFormulario id="pagamento" titulo="Pagamento">
      <GradeDoFormulario>
        <CampoForm
          label="Salário base"
          hint={
            salarioDoCargo
              ? 'É o do cargo; entra na ficha quando você salvar.'
              : outraBase && (
                  <BotaoDaDica onClick={() => mudar({ salario: salarioEmTexto(base) })}>
                    Usar o do cargo: {formatarCentavos(base)}
                  </BotaoDaDica>
                )
          }
        >
          <CampoDinheiro
            id={idDoCampo('salario')}
            valueCents={salario}
            aoMudar={centavos => mudar({ salario: salarioEmTexto(centavos) })}
          />
        </CampoForm>
        <TextoDaFicha
          ficha={ficha}
          campo="adiantamentoQuinzenalPct"
          rotulo="Adiantamento quinzenal (%)"
          {...NUMERO}
          escrever={texto => texto.replace(/[^\d,]/g, '').slice(0, 5)}
        />
        <TextoDaFicha ficha={ficha} campo="dependentesIrrf" {...NUMERO} />
        <CampoForm label="Pensão alimentícia" hint="Abate o imposto de renda. O desconto se lança na Pré-folha.">
          <CampoDinheiro
            valueCents={centavosDoTexto(form.pensaoAlimenticia)}
            aoMudar={centavos => mudar({ pensaoAlimenticia: salarioEmTexto(centavos) })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <MudancaARegistrar ficha={ficha} />
      {!pode.banco && pode.editar && (
        <NotaDoFormulario>
          A conta de quem já está cadastrado só muda com a permissão “Mudar dados bancários da ficha”.
        </NotaDoFormulario>
      )}
      <fieldset disabled={!pode.banco}>
        <GradeDoFormulario>
          <CampoForm label="Banco">
            <SelecaoDaTabela id="ficha-banco" tabela="bancos" valor={form.banco} aoMudar={banco => mudar({ banco })} />
          </CampoForm>
          <TextoDaFicha ficha={ficha} campo="agencia" />
          <TextoDaFicha ficha={ficha} campo="conta" rotulo="Conta, com o dígito" />
          <CampoForm label="Tipo da conta">
            <Selecao
              value={form.tipoConta ?? ''}
              aoEscolher={tipoConta => mudar({ tipoConta })}
              vazio="Selecione…"
              opcoes={['Corrente', 'Poupança', 'Salário', 'Pagamento']}
            />
          </CampoForm>
        </GradeDoFormulario>
      </fieldset>
    </SecaoDoFormulario>
  )
}

/** Em lugar de perguntar desde quando, que a admissão já o diz. */
function NotaDaContratacao({ vinculo, desde }: { vinculo: string | undefined; desde: Dia }) {
  // Links that count as employment share one word; the others use their own label from the
  // register.
  const oQuePassaASer = ehEmpregado({ vinculo }) ? 'Empregado' : rotuloDoVinculo(vinculo ?? '')
  // The daily rate ends on the eve of hiring: hired on March 10, the person is paid by the day up
  // to March 9.
  return (
    <NotaDoFormulario>
      {`${oQuePassaASer} desde ${diaBr(desde)}. Até ${diaBr(somarDias(desde, -1))} recebe por diária.`}
    </NotaDoFormulario>
  )
}

export function AbaContrato({ ficha }: PropsDaAba) {
  const { form, pode } = ficha
  const deExperiencia = ehContratoDeExperiencia(form.vinculo)
  // MudancaARegistrar appears twice, once beside the pay fields and once after the additions, told
  // apart by depoisDosAdicionais. The second is outside the full-reading condition, so it is also
  // mounted for those who cannot see the pay section.
  return (
    <SecaoDaPagina>
      <fieldset disabled={!pode.editar} className="flex flex-col gap-6">
        <SecaoDoFormulario id="contrato" titulo="Contrato de trabalho">
          <GradeDoFormulario>
            <CamposDoVinculo ficha={ficha} />
            {deExperiencia && pode.lerTudo && (
              <>
                <TextoDaFicha ficha={ficha} campo="experienciaDias" rotulo="Dias de experiência" {...NUMERO} />
                <TextoDaFicha
                  ficha={ficha}
                  campo="experienciaProrrogacaoDias"
                  rotulo="Dias da prorrogação"
                  {...NUMERO}
                />
              </>
            )}
          </GradeDoFormulario>
          {ficha.contratadaEm && <NotaDaContratacao vinculo={form.vinculo} desde={ficha.contratadaEm} />}
          {deExperiencia && pode.lerTudo && <NotaDaExperiencia form={form} guardada={ficha.guardada} />}
        </SecaoDoFormulario>
        {pode.lerTudo && <SecaoDoPagamento ficha={ficha} />}
        {pode.lerTudo && <DescontosDaFicha ficha={ficha} />}
        {pode.lerTudo && <AdicionaisDaFicha ficha={ficha} />}
        <MudancaARegistrar ficha={ficha} depoisDosAdicionais />
      </fieldset>
    </SecaoDaPagina>
  )
}
