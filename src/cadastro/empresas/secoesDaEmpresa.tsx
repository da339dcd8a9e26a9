/*
 * Draws three sections of the company form: identification, the receiving account, and taxation
 * with payroll charges. The form state belongs to the caller: each section gets it with its errors
 * and sends edits back through `mudar`. Percentages stay as typed text in the form, and the
 * taxation section reads them again on each render to work out the grey defaults and the notices,
 * without writing either back. What is stored (`guardada`) is compared with what is on screen
 * (`form`) to decide what depends on a saved record, such as the locks and the warning on
 * deactivation.
 */
import type { ReactNode } from 'react'
import { notaDaTrava } from '@/data/contador/CampoGerenciado'
import { useTravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { formatarCnpj } from '@/data/texto/documento'
import { comVirgula } from '@/data/texto/numeros'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ligarAoFormulario } from '@/data/ui/formulario/ligarAoFormulario'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import {
  CAMPO_INTEIRO,
  GradeDoFormulario,
  LARGURA_ESTREITA,
  SecaoDoFormulario,
  SubsecaoDoFormulario,
} from '@/data/ui/formulario/secoes'
import { CampoDaLogo } from '@/shell/identidade/CampoDaLogo'
import type { Empresa } from '../tipos'
import { CamposDoEndereco } from './CamposDoEndereco'
import { ConsultaNaReceita, type MudarFormulario, useConsultaNaReceita } from './ConsultaNaReceita'
import { divergenciasDosEncargos, encargosDaEmpresa, NOMES_DOS_REGIMES, PERCENTUAIS_DOS_ENCARGOS } from './encargos'
import { oQueContinuaNaEmpresa } from './excluirEmpresa'
import {
  type CampoDePercentual,
  type ErrosDaEmpresa,
  type FormularioDaEmpresa,
  lerFap,
  lerPercentual,
  PERCENTUAIS,
} from './formularioDaEmpresa'

/**
 * `form` is what is on screen and `guardada` what was last stored, so they differ while there are
 * unsaved edits. The whole object goes to ligarAoFormulario, which binds a field by its name.
 */
export interface PropsDaSecao {
  form: FormularioDaEmpresa
  erros: ErrosDaEmpresa
  mudar: MudarFormulario<FormularioDaEmpresa>
  /** Nula enquanto a empresa não foi gravada. */
  guardada: Empresa | null
}

export function SecaoDaIdentificacao(props: PropsDaSecao) {
  const { form, erros, mudar, guardada } = props
  // Held here because two places share it: the CNPJ field feeds it each new number and the
  // ConsultaNaReceita panel shows it.
  const consulta = useConsultaNaReceita(mudar)
  // Holds the id only while a stored active company is unticked on screen. A stored `ativo` that
  // is missing counts as active, hence `!== false`: undefined in the record and false in the form
  // gives the id, while a new company or one already stored as inactive gives null.
  const aDesativar = guardada && guardada.ativo !== false && !form.ativo ? guardada.id : null
  // The `!` relies on the reading not being run while its key is null. Until there is an answer
  // `continua` is undefined, and the `?? ''` further down keeps that word out of the text.
  const continua = useLeitura(aDesativar, () => oQueContinuaNaEmpresa(aDesativar!)).atual?.valor

  // Formats first and cuts afterwards, because the limit of 18 counts the mask too: 14 digits plus
  // 4 separators, as in 00.000.000/0000-00. Text pasted with extra characters therefore stops at a
  // full number.
  function editarCnpj(texto: string) {
    const cnpj = formatarCnpj(texto).slice(0, 18)
    // The updater starts from the current form and not from this render's `form`, so an edit made
    // in between is not overwritten.
    mudar(atual => ({ ...atual, cnpj }))
    // `form` here is still the one from before this keystroke, with the old CNPJ, which is why the
    // new number goes as a separate argument.
    consulta.mudarNumero(cnpj, form, guardada !== null)
  }

  // In the CNPJ field `aoMudar` comes after the spread, so editarCnpj replaces any handler the
  // spread brings; placed before it, typing could miss the lookup. The address works with nested
  // updaters: `como` receives the current `end`, and the result goes back into the current form.
  return (
    <SecaoDoFormulario id="identificacao" titulo="Identificação">
      <GradeDoFormulario>
        <CampoForm label="CNPJ" required error={erros.cnpj}>
          <CampoTexto
            {...ligarAoFormulario(props, 'cnpj')}
            id="empresa-cnpj"
            autoFocus={!guardada}
            placeholder="00.000.000/0000-00"
            aoMudar={editarCnpj}
          />
        </CampoForm>
        <CampoForm label="Razão social" required error={erros.nome}>
          <CampoTexto {...ligarAoFormulario(props, 'nome')} id="empresa-razao" />
        </CampoForm>
        <div className={CAMPO_INTEIRO}>
          <ConsultaNaReceita form={form} mudar={mudar} consulta={consulta} />
        </div>
        <CampoForm label="Nome fantasia">
          <CampoTexto {...ligarAoFormulario(props, 'nomeFantasia')} />
        </CampoForm>
        <CampoForm label="Telefone">
          <CampoTexto
            {...ligarAoFormulario(props, 'telefone', mascaraDeTelefone)}
            inputMode="tel"
            placeholder="(00) 00000-0000"
          />
        </CampoForm>
        <CampoForm label="E-mail">
          <CampoTexto {...ligarAoFormulario(props, 'emailContato')} type="email" />
        </CampoForm>
        <GrupoForm label="Logo" hint="Sai nos papéis desta empresa." className={CAMPO_INTEIRO}>
          <CampoDaLogo valor={form.logoDataUrl} aoMudar={logoDataUrl => mudar(atual => ({ ...atual, logoDataUrl }))} />
        </GrupoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar
        checked={form.ativo}
        aoMudar={ativo => mudar(atual => ({ ...atual, ativo }))}
        detalhe={`Uma empresa inativa continua nos papéis antigos e sai das escolhas novas. ${continua ?? ''}`}
      >
        Empresa ativa
      </LinhaDeMarcar>
      <SubsecaoDoFormulario titulo="Endereço">
        <CamposDoEndereco
          valor={form.end}
          mudar={como => mudar(atual => ({ ...atual, end: como(atual.end) }))}
          antigo={guardada?.endereco}
        />
      </SubsecaoDoFormulario>
    </SecaoDoFormulario>
  )
}

/**
 * Holds no state and parses nothing: both fields are bound by name. The key is the one wired to an
 * error message, so a check added for the city would need its own `error` here to be seen.
 */
export const SecaoDoRecebimento = (props: PropsDaSecao) => (
  <SecaoDoFormulario
    id="recebimento"
    titulo="Recebimento"
    descricao="A conta em que os clientes pagam as faturas desta empresa."
  >
    <GradeDoFormulario>
      <CampoForm
        label="Chave Pix"
        error={props.erros.chavePix}
        hint="CNPJ da empresa, e-mail, telefone com +55 ou chave aleatória."
      >
        <CampoTexto {...ligarAoFormulario(props, 'chavePix')} id="empresa-pix" />
      </CampoForm>
      <CampoForm label="Cidade do recebedor">
        <CampoTexto {...ligarAoFormulario(props, 'pixCidade')} id="empresa-pix-cidade" />
      </CampoForm>
    </GradeDoFormulario>
  </SecaoDoFormulario>
)

interface PropsDoPercentual {
  /** Com ela, o campo é do contador. */
  notaDaTrava?: ReactNode
  /**
   * Passed whole, since the field needs the form, its errors and `mudar` together.
   */
  secao: PropsDaSecao
  /**
   * One name serves three lookups: the value in the form, the message in `erros` and the label in
   * PERCENTUAIS.
   */
  campo: CampoDePercentual
  /** O que vale enquanto nada é digitado. */
  padrao?: number
}

/**
 * The filter keeps digits, commas and dots, so "12,5%" becomes "12,5" and "-3" becomes "3"; it
 * does not check the range or a repeated comma. The lock note both explains and disables, so a
 * field cannot be locked here without saying why. `padrao` is compared with undefined, not tested
 * for truth, so that a default of 0 still appears.
 */
const CampoDoPercentual = ({ secao, campo, padrao, notaDaTrava }: PropsDoPercentual) => (
  <CampoForm label={`${PERCENTUAIS[campo]} (%)`} error={secao.erros[campo]} hint={notaDaTrava}>
    <CampoTexto
      {...ligarAoFormulario(secao, campo, texto => texto.replace(/[^\d,.]/g, ''))}
      disabled={!!notaDaTrava}
      inputMode="decimal"
      placeholder={padrao === undefined ? undefined : comVirgula(padrao)}
      className="text-right tabular-nums"
    />
  </CampoForm>
)

/** `mudanca` pergunta desde quando vale o que se mudou. */
export function SecaoDaTributacao({ mudanca, ...props }: PropsDaSecao & { mudanca: ReactNode }) {
  // With `mudanca` taken out, what remains is a plain PropsDaSecao and can be handed on whole to
  // the fields below.
  const { form, guardada } = props
  const { regimeTributario: regime, receita } = form
  // The locks are asked of the stored company, not of the form, so typing does not change which
  // record they are judged by.
  const trava = useTravaDosCampos('empresas', null, guardada)
  // A company put together from the unsaved form, so that the charges follow the typing. Empty
  // choices and a FAP read as null become undefined, that is, not informed. The id is just a label
  // to find it in the list of one below, and it is never saved.
  const naTela = {
    id: 'aberta',
    regimeTributario: regime || undefined,
    anexoSimples: form.anexoSimples || undefined,
    cnaePreponderante: form.cnaePreponderante,
    fap: lerFap(form.fap) ?? undefined,
  }
  // No typed percentage goes into `naTela`, so these figures can stand as placeholders without
  // echoing what the user wrote.
  const encargos = encargosDaEmpresa([naTela], null, naTela.id)
  // Of the typed charges, this is the one handed to the comparison. `??` replaces null but keeps
  // 0, so a typed zero still counts as a value.
  const digitados = { inssPatronalPct: lerPercentual(form.inssPatronalPct) ?? undefined }
  // The notices are shown and nothing more: they do not block the form. Their text is the React
  // key, so two with the same text would clash.
  const avisos = divergenciasDosEncargos({ ...naTela, encargos: digitados })
  // The blank regime option depends on `guardada`, not on the form: a company stored with a regime
  // cannot go back to none, while a new one can until it is saved. The Simples fields appear only
  // under that regime, but hiding them does not by itself empty their values. In the CNAE hint the
  // lock note comes before the activity found at the Receita.
  return (
    <SecaoDoFormulario id="tributacao" titulo="Tributação e encargos">
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Regime tributário" hint={notaDaTrava(trava, 'regimeTributario')}>
          <Selecao
            {...ligarAoFormulario(props, 'regimeTributario')}
            id="empresa-regime"
            disabled={trava.travado('regimeTributario')}
          >
            {!guardada?.regimeTributario && <option value="">Escolha…</option>}
            {Object.entries(NOMES_DOS_REGIMES).map(([valor, nome]) => (
              <option key={valor} value={valor}>
                {nome}
              </option>
            ))}
          </Selecao>
        </CampoForm>
        {regime === 'simples' && (
          <>
            <CampoForm label="Anexo do Simples" hint={notaDaTrava(trava, 'anexoSimples')}>
              <Selecao
                {...ligarAoFormulario(props, 'anexoSimples')}
                id="empresa-anexo"
                disabled={trava.travado('anexoSimples')}
                vazio="Escolha…"
                opcoes={{ 'I-III': 'I, II ou III (INSS dentro do DAS)', IV: 'IV (INSS pago à parte)' }}
              />
            </CampoForm>
            <CampoDoPercentual secao={props} campo="simplesPct" notaDaTrava={notaDaTrava(trava, 'simplesPct')} />
          </>
        )}
        <CampoDoPercentual secao={props} campo="issPct" />
        <CampoForm
          label="CNAE preponderante"
          hint={
            notaDaTrava(trava, 'cnaePreponderante') ??
            (receita?.cnae.codigo && `Principal na Receita: ${receita.cnae.codigo}`)
          }
          ajuda="A atividade que ocupa mais gente. É dela que sai a alíquota do seguro de acidente de trabalho (RAT)."
        >
          <CampoTexto
            {...ligarAoFormulario(props, 'cnaePreponderante')}
            id="empresa-cnae"
            disabled={trava.travado('cnaePreponderante')}
            inputMode="numeric"
          />
        </CampoForm>
        <CampoForm label="FAP do ano" error={props.erros.fap} hint="De 0,5000 a 2,0000.">
          <CampoTexto
            {...ligarAoFormulario(props, 'fap')}
            id="empresa-fap"
            inputMode="decimal"
            className="text-right tabular-nums"
          />
        </CampoForm>
      </GradeDoFormulario>
      <SubsecaoDoFormulario
        titulo="Encargos da folha"
        descricao="Em branco, vale o que se calcula pelo regime, mostrado em cinza."
      >
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          {PERCENTUAIS_DOS_ENCARGOS.map(campo => (
            <CampoDoPercentual key={campo} secao={props} campo={campo} padrao={encargos[campo]} />
          ))}
        </GradeDoFormulario>
        {avisos.map(({ texto, gravidade }) => (
          <p key={texto} className={`text-xs ${gravidade === 'divergencia' ? 'text-amber-800' : 'text-slate-500'}`}>
            {texto}
          </p>
        ))}
      </SubsecaoDoFormulario>
      <SubsecaoDoFormulario
        titulo="Retenções nas notas"
        descricao="O que os clientes costumam descontar das notas desta empresa."
      >
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          <CampoDoPercentual secao={props} campo="retInssPct" />
          <CampoDoPercentual secao={props} campo="retIssPct" />
        </GradeDoFormulario>
      </SubsecaoDoFormulario>
      {mudanca}
    </SecaoDoFormulario>
  )
}
