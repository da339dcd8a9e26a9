/*
 * Creates or edits a financial account in a dialog. The account received becomes form state, which
 * the fields change through one merge function. Saving validates that state, restores the sign of
 * the balance, builds the record and sends it in one batch with the accounts that lose the
 * default-receiver mark. The account as it came in remains the baseline for deciding between
 * creating and updating, and for what counts as changed.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { contaComExtrato } from '../conciliacao/extratos/frescorDoExtrato'
import { useEntreEmpresas } from '../entreEmpresas/useEntreEmpresas'
import { CampoDeDias } from '../fornecedores/CampoDeDias'
import {
  contaAGravar,
  contasQueDeixamDeReceber,
  entraNoCaixa,
  errosDaConta,
  type FormularioDaConta,
  formularioDaConta,
  TIPOS_DE_CONTA,
} from './formularioDaConta'
import { type ContaFinanceira, ehCaixa } from './tipos'
import { useContas } from './useContas'

type CampoDeTexto = 'apelido' | 'banco' | 'agencia' | 'conta' | 'chavePix' | 'pixCidade' | 'observacao'

export function JanelaDaConta({ conta, aoFechar }: { conta: Partial<ContaFinanceira>; aoFechar: () => void }) {
  const { contas } = useContas()
  const { empresas } = useEntreEmpresas()
  // Fixed on the first render, so saving again after a failed write targets the same id instead of
  // creating a second account.
  const [id] = useState(() => conta.id ?? novoId())
  const [form, setForm] = useState(() => formularioDaConta(conta))
  // The money field shows only the absolute amount, so the sign lives in this separate state. A
  // stored -500,00 opens as 500,00 with the box ticked.
  const [negativo, setNegativo] = useState(form.saldoCentavos < 0)
  // Merges into the form of the current render, so two calls in the same event would lose the
  // first one. Fields that change together must go in one call, as the type selector does.
  const mudar = (campos: Partial<FormularioDaConta>) => setForm({ ...form, ...campos })
  const empresa = empresas.find(uma => uma.id === form.empresaId)
  // Uma conta que existe não vira caixa, nem deixa de ser.
  const tipos = Object.entries(TIPOS_DE_CONTA).filter(([tipo]) => !conta.id || (tipo === 'caixinha') === ehCaixa(conta))

  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaConta(form, empresa))

  async function salvar() {
    if (cobrarErros()) return
    // The checkbox alone decides the sign, because Math.abs drops whatever sign the form holds:
    // 50000 cents with the box ticked becomes -50000. Subtracting from 0 keeps a zero balance as
    // plain 0, where a unary minus would produce -0.
    const saldoCentavos = negativo ? 0 - Math.abs(form.saldoCentavos) : Math.abs(form.saldoCentavos)
    const data = contaAGravar({ ...form, saldoCentavos }, conta, hoje())
    // Sem saldo guardado, o zero que se salva é uma resposta.
    const { saldo, saldoDigitado } = conta
    // Runs the untouched form through the same conversion as the edited one, so the two records
    // differ only by what the user changed. The balances are then put back exactly as stored,
    // because contaAGravar may fill in a zero or leave an unchanged balance out. Without an id
    // this is falsy and the batch item creates the account.
    const aoAbrir = conta.id && { ...contaAGravar(formularioDaConta(conta), conta, hoje()), saldo, saldoDigitado }
    const name = 'contas_financeiras'
    // The account and the others that stop receiving for the company go in the same call, so the
    // mark moves together with the save. A failure is rethrown with a readable message and the
    // original error as its cause, and no success text is returned.
    await gravarEmLote([
      aoAbrir ? { name, id, data, aoAbrir } : { name, id, data, criar: true },
      ...contasQueDeixamDeReceber(data, id, contas).map(
        (outra): ItemDoLote<'contas_financeiras'> => ({
          name,
          id: outra.id,
          data: { recebimentoPadrao: false },
        }),
      ),
    ]).catch(cause => Promise.reject(new Error('Não consegui gravar.', { cause })))
    if (form.recebimentoPadrao)
      return `Conta salva — as faturas de ${empresa?.nome} passam a sair com este Pix e estes dados bancários.`
    // Tests conta.id and not id, which is filled for new accounts too.
    return conta.id ? 'Conta atualizada.' : 'Conta criada — o fluxo de caixa já soma.'
  }

  // A plain function that returns JSX, not a component. A component declared here would be a new
  // type on each render, and React would remount the input and lose focus while typing.
  const texto = (campo: CampoDeTexto, label: string, required = false) => (
    <CampoForm label={label} required={required} error={erros[campo]}>
      <CampoTexto value={form[campo]} maxLength={200} aoMudar={texto => mudar({ [campo]: texto })} />
    </CampoForm>
  )

  // Changing the type also clears recebimentoPadrao, since a cash account hides that checkbox and
  // the mark could no longer be unticked. The statement deadline treats 0 and blank as the same
  // thing: 0 is shown as undefined, and an undefined coming back becomes 0. Fields hidden by the
  // type keep their values in the form, so switching back brings them up again.
  return (
    <JanelaDeAcao
      size="lg"
      title={conta.apelido ?? 'Nova conta'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', oQueSeFazia: 'a conta', fazer: salvar }}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        {texto('apelido', 'Apelido', true)}
        <CampoForm label="Tipo">
          <Selecao
            value={form.tipo}
            aoEscolher={tipo => mudar({ tipo: tipo as FormularioDaConta['tipo'], recebimentoPadrao: false })}
            opcoes={tipos.map(([tipo, rotulo]) => ({ id: tipo, nome: rotulo }))}
          />
        </CampoForm>
        <CampoForm label="Empresa" error={erros.empresaId}>
          <Selecao
            value={form.empresaId}
            aoEscolher={empresaId => mudar({ empresaId })}
            vazio="Sem empresa"
            opcoes={empresas}
          />
        </CampoForm>
      </GradeDoFormulario>
      {ehCaixa(form) ? (
        <NotaDoFormulario>O saldo de um caixa não se digita: sai da abertura e dos movimentos dele.</NotaDoFormulario>
      ) : (
        <>
          <GradeDoFormulario minimo={LARGURA_ESTREITA}>
            {texto('banco', 'Banco')}
            {texto('agencia', 'Agência')}
            {texto('conta', 'Conta')}
            <CampoForm label="Saldo">
              <CampoDinheiro
                valueCents={Math.abs(form.saldoCentavos)}
                aoMudar={saldoCentavos => mudar({ saldoCentavos })}
              />
            </CampoForm>
            <CampoForm label="Dia do saldo" hint="Em branco, hoje.">
              <CampoData value={form.saldoEm} max={hoje()} aoMudar={saldoEm => mudar({ saldoEm })} />
            </CampoForm>
            {contaComExtrato(form) && (
              <CampoForm label="Extrato em até (dias úteis)" hint="Passado o prazo, ele é cobrado. Em branco, 1.">
                <CampoDeDias
                  value={form.prazoDoExtrato || undefined}
                  aoMudar={(dias = 0) => mudar({ prazoDoExtrato: dias })}
                />
              </CampoForm>
            )}
          </GradeDoFormulario>
          <LinhaDeMarcar checked={negativo} aoMudar={setNegativo}>
            O saldo está negativo
          </LinhaDeMarcar>
          {conta.saldoDigitado && (
            <LinhaDeMarcar
              checked={form.esqueceODigitado}
              detalhe="Com ele, o DFC confere os lançamentos desde esse dia até o número do banco."
              aoMudar={esqueceODigitado => mudar({ esqueceODigitado })}
            >
              Esquecer o saldo digitado antes: {formatarCentavos(conta.saldoDigitado.valorCentavos)} em{' '}
              {diaBr(conta.saldoDigitado.em)}
            </LinhaDeMarcar>
          )}
          <LinhaDeMarcar
            checked={form.recebimentoPadrao}
            detalhe="Elas saem com o Pix e os dados bancários desta conta."
            aoMudar={recebimentoPadrao => mudar({ recebimentoPadrao })}
          >
            Recebe as faturas da empresa
          </LinhaDeMarcar>
          <GradeDoFormulario>
            {texto('chavePix', 'Chave Pix', form.recebimentoPadrao)}
            {texto('pixCidade', 'Cidade do Pix')}
          </GradeDoFormulario>
        </>
      )}
      {texto('observacao', 'Observação')}
      <LinhaDeMarcar checked={entraNoCaixa(form)} aoMudar={entra => mudar({ entraNoCaixa: entra })}>
        Entra no fluxo de caixa
      </LinhaDeMarcar>
      {conta.id && (
        <LinhaDeMarcar checked={form.ativo} aoMudar={ativo => mudar({ ativo })}>
          Conta ativa
        </LinhaDeMarcar>
      )}
    </JanelaDeAcao>
  )
}
