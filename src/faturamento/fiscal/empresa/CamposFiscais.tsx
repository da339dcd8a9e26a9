/*
 * Renders the fiscal fields of one company as a controlled form that keeps no state of its own.
 * Values come from form, and each edit goes up through mudar as a partial object holding only the
 * changed key, which the parent merges. Whether a field can be edited depends on two things: mudar
 * being present and the field not being locked. The company's tax regime decides which of the
 * fields appear.
 */
import type { Empresa } from '@/cadastro/tipos'
import { notaDaTrava } from '@/data/contador/CampoGerenciado'
import { useTravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { SelecaoDaTabela } from '@/data/tabelas/SelecaoDaTabela'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { CaminhoDaBase } from './CaminhoDaBase'
import { type CampoFiscal, type FormularioFiscal, ROTULO_DO_PROVEDOR, TRIBUTOS_APROXIMADOS } from './formularioFiscal'
import { IssDoSimplesPorMes } from './IssDoSimplesPorMes'

interface Props {
  empresa: Empresa
  form: FormularioFiscal
  /**
   * The DPS series is the one field whose error is displayed here.
   */
  erros: ErrosPorCampo<'serieDps'>
  /** Sem ele, os campos só se leem. */
  mudar?: (campos: Partial<FormularioFiscal>) => void
}

export function CamposFiscais({ empresa, form, erros, mudar }: Props) {
  const doSimples = empresa.regimeTributario === 'simples'
  const trava = useTravaDosCampos('empresas', null, empresa)
  // Lock paths are written as fiscal.campo because these values live inside the company's fiscal
  // map, not at its root.
  const nota = (campo: string) => notaDaTrava(trava, `fiscal.${campo}`)
  // Supplies value, disabled and onChange for one field, so the locking rule sits in a single
  // place. Anything spread after it wins: ambiente overrides value, and the municipality picker
  // borrows only disabled because its change handler passes the code directly.
  const ligar = (campo: CampoFiscal) => ({
    value: form[campo],
    disabled: !mudar || trava.travado(`fiscal.${campo}`),
    // The computed key makes the patch: typing 12 in serieDps sends { serieDps: '12' } and leaves
    // the other fields out.
    onChange: ({ target }: { target: { value: string } }) => mudar?.({ [campo]: target.value }),
  })
  // The company id keeps this element id unique when several companies' cards share a page.
  const idDoMunicipio = `municipio-emissor-${empresa.id}`
  // pTotTribSN is offered only to companies in the Simples regime; the other approximate taxes are
  // listed for everyone.
  const aproximados = Object.entries(TRIBUTOS_APROXIMADOS).filter(([campo]) => doSimples || campo !== 'pTotTribSN')
  // An ambiente other than producao is displayed as homologacao, so a blank stored value still
  // shows a choice. The production alert follows the form, and so appears before anything is
  // saved. The monthly ISS block also shows for a company outside Simples if months are recorded,
  // which keeps rates from an earlier regime visible and removable.
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Caminho da emissão">
          <Selecao ordenar={false} {...ligar('provedor')} vazio="Não emite nota por aqui" opcoes={ROTULO_DO_PROVEDOR} />
        </CampoForm>
        <CampoForm label="Ambiente">
          <Selecao
            ordenar={false}
            {...ligar('ambiente')}
            value={form.ambiente === 'producao' ? 'producao' : 'homologacao'}
            opcoes={{ homologacao: 'Homologação (teste)', producao: 'Produção' }}
          />
        </CampoForm>
        <CampoForm
          label="Município emissor"
          hint={nota('municipioIbge') ?? (form.municipioIbge && `IBGE ${form.municipioIbge}`)}
        >
          <SelecaoDaTabela
            id={idDoMunicipio}
            tabela="municipios"
            disabled={ligar('municipioIbge').disabled}
            valor={form.municipioIbge}
            aoMudar={municipioIbge => mudar?.({ municipioIbge })}
          />
        </CampoForm>
        <div className="grid grid-cols-[3fr_2fr] gap-4">
          <CampoForm label="Inscrição municipal" hint={nota('inscricaoMunicipal')}>
            <CampoTexto maxLength={15} {...ligar('inscricaoMunicipal')} />
          </CampoForm>
          <CampoForm label="Série da DPS" error={erros.serieDps} hint="De 1 a 49999.">
            <CampoTexto inputMode="numeric" {...ligar('serieDps')} />
          </CampoForm>
        </div>
        {doSimples && (
          <CampoForm label="É MEI?" hint={nota('regime')}>
            <Selecao ordenar={false} {...ligar('regime')} vazio="Não" opcoes={{ mei: 'Sim' }} />
          </CampoForm>
        )}
      </GradeDoFormulario>
      {form.ambiente === 'producao' && (
        <Aviso papel="alert">
          Em produção a nota é real (vale como documento fiscal). Para testar, use Homologação.
        </Aviso>
      )}
      <CaminhoDaBase
        municipioIbge={form.municipioIbge}
        provedor={form.provedor}
        aoUsar={mudar && (provedor => mudar({ provedor }))}
      />
      <details>
        <summary className="cursor-pointer py-1 text-sm text-slate-600">detalhes técnicos</summary>
        <p className="my-2 text-xs text-slate-600">
          Os tributos aproximados que a nota informa ao cliente (Lei 12.741/2012). Em branco, o sistema os estima.
        </p>
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          {aproximados.map(([campo, rotulo]) => (
            <CampoForm key={campo} label={rotulo} hint={nota(campo)}>
              <CampoTexto inputMode="decimal" {...ligar(campo as CampoFiscal)} />
            </CampoForm>
          ))}
        </GradeDoFormulario>
      </details>
      {(doSimples || Object.keys(form.issDoSimplesPorMes).length > 0) && (
        <IssDoSimplesPorMes
          porMes={form.issDoSimplesPorMes}
          aoMudar={mudar && (issDoSimplesPorMes => mudar({ issDoSimplesPorMes }))}
        />
      )}
    </>
  )
}
