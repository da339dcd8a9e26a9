/*
 * Draws the eSocial section of the company form, with a save button of its own. It holds no state:
 * each field shows a value from the form it receives and sends back a partial change, in several
 * cases after cleaning the typed text. The fields appear only once the company has been saved. The
 * two optional blocks are null or an object in the form, and their tick boxes switch between the
 * two. What the tax office returned about the company appears only as hints and is not written to
 * the form.
 */
import type { ReactNode } from 'react'
import { formatarData } from '@/data/calendario/textos'
import { notaDaTrava } from '@/data/contador/CampoGerenciado'
import { useTravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { soDigitos } from '@/data/texto/basico'
import { formatarCnpj, limparDocumento } from '@/data/texto/documento'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import {
  GradeDoFormulario,
  LARGURA_ESTREITA,
  SecaoDoFormulario,
  SubsecaoDoFormulario,
} from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { classificacoesTributarias, type ItemDoDominio } from '../dominios'
import type { Empresa } from '../tipos'
import {
  type ErrosDoEsocialDaEmpresa,
  type FormularioDoEsocial,
  mascaraDeMes,
  PLANO_DE_SAUDE,
  SISTEMA_ANTERIOR,
} from './esocialDaEmpresa'

/**
 * The '0' is a real answer, different from the blank "Não informado" that the choice fields also
 * offer.
 */
const SIM_OU_NAO: readonly ItemDoDominio[] = [
  { codigo: '0', texto: 'Não' },
  { codigo: '1', texto: 'Sim' },
]

const COOPERATIVAS: readonly ItemDoDominio[] = [
  { codigo: '0', texto: 'Não é cooperativa' },
  { codigo: '1', texto: 'Cooperativa de trabalho' },
  { codigo: '2', texto: 'Cooperativa de produção' },
  { codigo: '3', texto: 'Outra cooperativa' },
]

/**
 * The position gives the code, without a leading zero: Janeiro is '1' and Dezembro is '12'.
 */
const MESES = 'Janeiro Fevereiro Março Abril Maio Junho Julho Agosto Setembro Outubro Novembro Dezembro'
  .split(' ')
  .map((texto, i): ItemDoDominio => ({ codigo: String(i + 1), texto }))

interface PropsDoEsocial {
  form: FormularioDoEsocial
  erros: ErrosDoEsocialDaEmpresa
  /** Pergunta desde quando vale o que se mudou. */
  mudanca: ReactNode
  /**
   * Receives only the fields that changed. The nested planoDeSaude and jaNoGoverno are sent whole,
   * so whoever changes one member copies the others along.
   */
  mudar: (mudanca: Partial<FormularioDoEsocial>) => void
  /**
   * Null until the company is first saved; then neither the fields nor the button are drawn, only
   * a note.
   */
  guardada: Empresa | null
  /**
   * Options of "Filial de". This section does not filter them, so the caller must already have
   * left out the company being edited.
   */
  outrasEmpresas: readonly Empresa[]
  /**
   * The button works only when this is true and no save is under way.
   */
  alterado: boolean
  salvando: boolean
  aoSalvar: () => void
}

/**
 * Takes guardada apart from the other props so that, once checked, it can be handed on as a
 * company that surely exists, which CamposDoEsocial demands.
 */
export function SecaoDoEsocial({ guardada, ...resto }: PropsDoEsocial) {
  // Read from resto without being removed, so resto still carries all the props the fields
  // component requires.
  const { alterado, salvando, aoSalvar } = resto
  return (
    <SecaoDoFormulario
      id="esocial"
      titulo="eSocial"
      descricao="O que o governo pede da empresa. Tem o seu próprio botão de salvar."
      acoes={
        guardada && (
          <Botao variante="secundario" disabled={!alterado || salvando} onClick={aoSalvar}>
            Salvar eSocial
          </Botao>
        )
      }
    >
      {guardada ? (
        <CamposDoEsocial guardada={guardada} {...resto} />
      ) : (
        <NotaDoFormulario tom="atencao">
          Grave a empresa primeiro; depois preencha os dados do eSocial.
        </NotaDoFormulario>
      )}
    </SecaoDoFormulario>
  )
}

/**
 * The fields drawn through escolha, whose values come from a closed list. A misspelt name in one
 * of those calls fails to compile.
 */
type CampoEscolhido = 'classTrib' | 'indCoop' | 'indConstr' | 'indDesFolha' | 'indOptRegEletron' | 'dataBasePadrao'

/**
 * The intersection narrows guardada to a non-null company, so the body can read it without checks.
 */
function CamposDoEsocial({
  form,
  erros,
  mudanca,
  mudar,
  guardada,
  outrasEmpresas,
}: PropsDoEsocial & { guardada: Empresa }) {
  // Null in either one means its box is unticked. As constants they stay narrowed inside the
  // callbacks below, which copy them with a spread.
  const { jaNoGoverno, planoDeSaude } = form
  const { receita } = guardada
  // Here the lock is consulted only for 'esocial.fpas': it disables that field, and its note, when
  // there is one, replaces the usual hint about 515.
  const trava = useTravaDosCampos('empresas', null, guardada)

  // Builds a choice field bound to one form key: picking '1' for indCoop calls mudar({ indCoop:
  // '1' }). It is called as a plain function because a component created here would be a new type
  // on each render, and React would mount its fields again. Only dataBasePadrao can show an error;
  // for the other fields the expression gives false.
  const escolha = (
    campo: CampoEscolhido,
    id: string,
    rotulo: string,
    itens: readonly ItemDoDominio[],
    ajuda?: string,
  ) => (
    <CampoForm label={rotulo} ajuda={ajuda} error={campo === 'dataBasePadrao' && erros.dataBasePadrao}>
      <Selecao
        id={id}
        value={form[campo]}
        aoEscolher={valor => mudar({ [campo]: valor })}
        vazio="Não informado"
        opcoes={itens.map(({ codigo, texto }) => ({ id: codigo, nome: texto }))}
      />
    </CampoForm>
  )

  // Codes are cut as they are typed: '206-2' in the legal nature becomes '2062', and FPAS keeps
  // three digits. The FAP goes through untouched, so a decimal separator survives. Unticking an
  // optional block sets its object to null and loses what was typed; ticking again starts from the
  // constant. In the earlier system's callback, mudanca is the partial change and hides the outer
  // one, while the mudanca at the end is the question about the month.
  return (
    <>
      <GradeDoFormulario>
        <CampoDeMes
          rotulo="Início da validade"
          id="esocial-inicio"
          erro={erros.iniValid}
          valor={form.iniValid}
          mudar={iniValid => mudar({ iniValid })}
        />
        <CampoForm
          label="Abertura do CNPJ"
          error={erros.dataAbertura}
          hint={receita?.abertura && `Na Receita: ${formatarData(receita.abertura)}`}
        >
          <CampoData
            id="esocial-abertura"
            value={form.dataAbertura}
            aoMudar={dataAbertura => mudar({ dataAbertura })}
          />
        </CampoForm>
        <CampoForm label="Filial de" hint="A filial usa o S-1000 da matriz.">
          <Selecao
            value={form.filialDe}
            aoEscolher={filialDe => mudar({ filialDe })}
            vazio="É a matriz"
            opcoes={outrasEmpresas}
          />
        </CampoForm>
        {escolha('classTrib', 'esocial-classificacao', 'Classificação tributária', classificacoesTributarias)}
        <CampoForm
          label="Natureza jurídica"
          hint={receita?.natureza.codigo && `Na Receita: ${receita.natureza.codigo} ${receita.natureza.descricao}`}
        >
          <CampoTexto
            id="esocial-natureza"
            value={form.natJurid}
            inputMode="numeric"
            placeholder="2062"
            aoMudar={natJurid => mudar({ natJurid: natJurid.replace(/\D/g, '').slice(0, 4) })}
          />
        </CampoForm>
        {escolha('indCoop', 'esocial-cooperativa', 'Cooperativa', COOPERATIVAS)}
        {escolha('indConstr', 'esocial-construtora', 'Construtora', SIM_OU_NAO)}
        {escolha(
          'indDesFolha',
          'esocial-desoneracao',
          'Desoneração da folha',
          SIM_OU_NAO,
          'A empresa troca o INSS patronal pela contribuição sobre a receita bruta (CPRB).',
        )}
        {escolha(
          'indOptRegEletron',
          'esocial-registro',
          'Registro eletrônico',
          SIM_OU_NAO,
          'O livro de registro de empregados é o próprio eSocial.',
        )}
        <CampoForm
          label="Código FPAS"
          error={erros.fpas}
          hint={notaDaTrava(trava, 'esocial.fpas') ?? 'Em serviços, costuma ser 515.'}
        >
          <CampoTexto
            id="esocial-fpas"
            disabled={trava.travado('esocial.fpas')}
            value={form.fpas}
            inputMode="numeric"
            aoMudar={fpas => mudar({ fpas: soDigitos(fpas).slice(0, 3) })}
          />
        </CampoForm>
        <CampoForm label="Código de terceiros" error={erros.codTercs} hint="Costuma ser 0115; no Simples, 0000.">
          <CampoTexto
            id="esocial-terceiros"
            value={form.codTercs}
            inputMode="numeric"
            aoMudar={codTercs => mudar({ codTercs: soDigitos(codTercs).slice(0, 4) })}
          />
        </CampoForm>
        <CampoForm label="Início dos eventos não periódicos">
          <CampoData value={form.inicioNaoPeriodicos} aoMudar={inicio => mudar({ inicioNaoPeriodicos: inicio })} />
        </CampoForm>
        <CampoForm
          label="FAP fora da base"
          error={erros.fapForaDaBase}
          hint="Só quando o governo não tem o desta empresa."
        >
          <CampoTexto
            id="esocial-fap"
            value={form.fapForaDaBase}
            inputMode="decimal"
            className="text-right tabular-nums"
            aoMudar={fapForaDaBase => mudar({ fapForaDaBase })}
          />
        </CampoForm>
      </GradeDoFormulario>

      <SubsecaoDoFormulario titulo="Sindicato" descricao="Vale para quem não tem outro na própria ficha.">
        <GradeDoFormulario>
          <CampoDeCnpj
            rotulo="CNPJ do sindicato"
            id="esocial-sindicato"
            erro={erros.cnpjSindicatoPadrao}
            valor={form.cnpjSindicatoPadrao}
            mudar={cnpjSindicatoPadrao => mudar({ cnpjSindicatoPadrao })}
          />
          {escolha('dataBasePadrao', 'esocial-data-base', 'Data-base da categoria', MESES)}
        </GradeDoFormulario>
      </SubsecaoDoFormulario>

      <Opcional
        marcado={!!planoDeSaude}
        rotulo="Desconta plano de saúde na folha"
        aoMudar={tem => mudar({ planoDeSaude: tem ? PLANO_DE_SAUDE : null })}
      >
        {planoDeSaude && (
          <>
            <CampoDeCnpj
              rotulo="CNPJ da operadora"
              id="esocial-operadora"
              erro={erros.cnpjOperadora}
              valor={planoDeSaude.cnpjOperadora}
              mudar={cnpjOperadora => mudar({ planoDeSaude: { ...planoDeSaude, cnpjOperadora } })}
            />
            <CampoForm label="Registro na ANS">
              <CampoTexto
                value={planoDeSaude.registroAns}
                inputMode="numeric"
                aoMudar={registroAns => mudar({ planoDeSaude: { ...planoDeSaude, registroAns } })}
              />
            </CampoForm>
          </>
        )}
      </Opcional>

      <Opcional
        marcado={!!jaNoGoverno}
        rotulo="A empresa já está no eSocial por outro sistema"
        aoMudar={esta => mudar({ jaNoGoverno: esta ? SISTEMA_ANTERIOR : null })}
      >
        {jaNoGoverno && (
          <SistemaAnterior
            valor={jaNoGoverno}
            erros={erros}
            mudar={mudanca => mudar({ jaNoGoverno: { ...jaNoGoverno, ...mudanca } })}
          />
        )}
      </Opcional>
      {mudanca}
    </>
  )
}

interface PropsDoSistemaAnterior {
  erros: PropsDoEsocial['erros']
  /**
   * NonNullable because the block is drawn only while jaNoGoverno is an object.
   */
  valor: NonNullable<FormularioDoEsocial['jaNoGoverno']>
  /**
   * Carries only the changed members; the caller merges them over the current object.
   */
  mudar: (mudanca: Partial<NonNullable<FormularioDoEsocial['jaNoGoverno']>>) => void
}

/**
 * Leaving the sender blank means the other system, so the blank option bears the name typed for
 * it, or "O outro sistema" when that name is empty or only spaces. The first month is asked only
 * when quemEnvia is 'este'. Going back to the other system hides that month but leaves its value
 * in the form.
 */
const SistemaAnterior = ({ valor, mudar, erros }: PropsDoSistemaAnterior) => (
  <>
    <CampoDeMes
      rotulo="Desde"
      id="esocial-desde"
      erro={erros.desde}
      valor={valor.desde}
      mudar={desde => mudar({ desde })}
    />
    <CampoForm label="Nome do outro sistema">
      <CampoTexto value={valor.sistemaAnterior} aoMudar={sistemaAnterior => mudar({ sistemaAnterior })} />
    </CampoForm>
    <CampoForm label="Tabela de rubricas do outro sistema" hint="O identificador dela no eSocial: a daqui usará outro.">
      <CampoTexto
        maxLength={8}
        value={valor.ideTabRubrAnterior}
        aoMudar={ideTabRubrAnterior => mudar({ ideTabRubrAnterior })}
      />
    </CampoForm>
    <CampoForm label="Quem manda o eSocial desta empresa na produção">
      <Selecao
        value={valor.quemEnvia}
        aoEscolher={quemEnvia => mudar({ quemEnvia })}
        vazio={valor.sistemaAnterior.trim() || 'O outro sistema'}
        opcoes={{ este: 'Este sistema' }}
      />
    </CampoForm>
    {valor.quemEnvia === 'este' && (
      <CampoDeMes
        rotulo="Primeiro mês enviado por este sistema"
        erro={erros.primeiraCompetencia}
        valor={valor.primeiraCompetencia}
        mudar={primeiraCompetencia => mudar({ primeiraCompetencia })}
        dica="Sem o mês, quem envia continua sendo o outro sistema."
      />
    )}
  </>
)

/**
 * Shared by the month and CNPJ fields. Only the month field reads dica.
 */
interface PropsDoCampo {
  rotulo: string
  /**
   * The value as the form keeps it: the masked month, or the CNPJ without punctuation.
   */
  valor: string
  mudar: (valor: string) => void
  id?: string
  dica?: string
  /**
   * Accepts false and null as well as undefined, so a caller may pass the result of a condition
   * directly.
   */
  erro?: string | false | null
}

/**
 * Each change goes through the mask before reaching the form, so the form holds the masked text
 * and not the raw typing.
 */
const CampoDeMes = ({ rotulo, valor, mudar, id, dica, erro }: PropsDoCampo) => (
  <CampoForm label={rotulo} error={erro} hint={dica}>
    <CampoTexto
      id={id}
      value={valor}
      inputMode="numeric"
      placeholder="AAAA-MM"
      className="tabular-nums"
      aoMudar={texto => mudar(mascaraDeMes(texto))}
    />
  </CampoForm>
)

/**
 * Shows the CNPJ with punctuation and keeps it without: '11.222.333/0001-81' reaches the form as
 * '11222333000181'. The cut to 14 comes after the cleaning; done before, the punctuation would
 * count and the last digits would be lost.
 */
const CampoDeCnpj = ({ rotulo, valor, mudar, id, erro }: PropsDoCampo) => (
  <CampoForm label={rotulo} error={erro}>
    <CampoTexto
      id={id}
      value={formatarCnpj(valor)}
      placeholder="00.000.000/0000-00"
      className="tabular-nums"
      aoMudar={texto => mudar(limparDocumento(texto).slice(0, 14))}
    />
  </CampoForm>
)

interface PropsDoOpcional {
  /**
   * Derived by the callers from whether the object exists in the form, so box and data cannot
   * disagree.
   */
  marcado: boolean
  rotulo: string
  children: ReactNode
  aoMudar: (marcado: boolean) => void
}

/**
 * Hides the children while unticked, but the caller's expression for them is evaluated anyway.
 * That is why the callers test the object before reading its members.
 */
const Opcional = ({ marcado, rotulo, aoMudar, children }: PropsDoOpcional) => (
  <div className="border-t border-slate-200 pt-2">
    <LinhaDeMarcar checked={marcado} aoMudar={aoMudar}>
      {rotulo}
    </LinhaDeMarcar>
    {marcado && <GradeDoFormulario minimo={LARGURA_ESTREITA}>{children}</GradeDoFormulario>}
  </div>
)
