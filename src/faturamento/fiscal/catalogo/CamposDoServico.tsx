/*
 * Edits the fields of one catalogue service without keeping a copy of it. Each input shows the
 * value from the servico prop and sends a small patch through mudar, so the parent holds the only
 * state and must merge what it receives. Numeric codes are cut to their length while typing, and a
 * wrong length is reported beside the field without blocking the change. The Reinf hint is worked
 * out again on each render from the current service.
 */
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { soDigitos } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { codigosDaTabela06, TIPOS_DE_SERVICO_DA_REINF, tipoDeServicoDaReinf } from '@/esocial/reinf/fonte'
import type { IncidenciaDoIss, ServicoFiscal, ServicosFiscais } from '../tipos'
import { CodigosMunicipais } from './CodigosMunicipais'

const INCIDENCIAS: Record<IncidenciaDoIss, string> = {
  execucao: 'Local da execução',
  prestador: 'Município do prestador',
  tomador: 'Estabelecimento do tomador',
}

/**
 * Field, label and exact number of digits. The as const keeps the field names as literal types,
 * which lets servico[campo] and ligar(campo) type-check in the loop below.
 */
const CODIGOS = [
  ['cTribNac', 'Código nacional', 6],
  ['nbs', 'NBS', 9],
  ['cIndOp', 'cIndOp', 6],
  ['cClassTrib', 'cClassTrib', 6],
] as const

interface Props {
  config: ServicosFiscais
  servico: ServicoFiscal
  /**
   * Receives just the changed fields, so the parent has to merge them into the service; replacing
   * the service with the patch would lose the rest.
   */
  mudar: (campos: Partial<ServicoFiscal>) => void
}

export function CamposDoServico({ config, servico, mudar }: Props) {
  const baseLegal = useFonteDaBase()
  // Gives a code with its reason, or a reason alone. With no code, the hint under the Reinf field
  // shows the reason in amber.
  const naReinf = tipoDeServicoDaReinf(servico, undefined, baseLegal)
  // Builds the value and onChange pair for one text field. The municipal codes are excluded
  // because they form a map, which String() would spoil; CodigosMunicipais edits them instead.
  const ligar = (campo: Exclude<keyof ServicoFiscal, 'cTribMunPorMunicipio'>, escrever = (texto: string) => texto) => ({
    value: String(servico[campo] ?? ''),
    // The text goes through escrever before it is stored, so the service holds the tidied value.
    // Typing 11,02 as the LC 116 item stores 11.02, and 11.02.01 as the national code stores
    // 110201. A code left at 4 digits is stored as it is and shows "São 6 números."; an empty code
    // shows no error.
    onChange: ({ target }: { target: { value: string } }) => mudar({ [campo]: escrever(target.value) }),
  })
  // In the ISS field, value comes after the ligar spread on purpose, so a service with no
  // incidencia is shown as execucao. That default is for display: nothing is written until someone
  // picks an option.
  return (
    <div className="flex flex-col gap-3.5">
      <div className="grid gap-x-4 gap-y-3.5 sm:grid-cols-2">
        <CampoForm label="Nome">
          <CampoTexto maxLength={120} {...ligar('nome')} />
        </CampoForm>
        <CampoForm label="Descrição padrão da nota">
          <CampoTexto maxLength={300} {...ligar('descricaoPadrao')} />
        </CampoForm>
      </div>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Item da LC 116">
          <CampoTexto
            placeholder="ex.: 11.02"
            maxLength={5}
            {...ligar('itemLc116', texto => texto.replace(',', '.'))}
          />
        </CampoForm>
        {CODIGOS.map(([campo, rotulo, digitos]) => (
          <CampoForm
            key={campo}
            label={rotulo}
            error={servico[campo] && servico[campo].length !== digitos && `São ${digitos} números.`}
          >
            <CampoTexto inputMode="numeric" {...ligar(campo, texto => soDigitos(texto).slice(0, digitos))} />
          </CampoForm>
        ))}
      </GradeDoFormulario>
      <div className="grid gap-x-4 gap-y-3.5 sm:grid-cols-2">
        <CampoForm label="ISS devido em">
          <Selecao
            ordenar={false}
            {...ligar('incidencia')}
            value={servico.incidencia || 'execucao'}
            opcoes={INCIDENCIAS}
          />
        </CampoForm>
        <CampoForm
          label="Tipo de serviço na Reinf (Tabela 06)"
          hint={
            naReinf.codigo ? (
              `Vale: ${naReinf.codigo} — ${naReinf.motivo}`
            ) : (
              <span className="text-amber-800">{naReinf.motivo}</span>
            )
          }
        >
          <Selecao
            ordenar={false}
            {...ligar('tipoServicoReinf')}
            vazio="Pelo item da LC 116"
            opcoes={Object.entries(codigosDaTabela06(baseLegal)).map(([chave, codigo]) => ({
              id: chave,
              nome: `${TIPOS_DE_SERVICO_DA_REINF[chave] ?? chave} (${codigo})`,
            }))}
          />
        </CampoForm>
        <CodigosMunicipais
          config={config}
          codigos={servico.cTribMunPorMunicipio ?? {}}
          aoMudar={cTribMunPorMunicipio => mudar({ cTribMunPorMunicipio })}
        />
      </div>
      {servico.observacao && <p className="text-xs text-slate-600">{servico.observacao}</p>}
      <LinhaDeMarcar checked={servico.ativo !== false} aoMudar={ativo => mudar({ ativo })}>
        Oferecer este serviço nos contratos
      </LinhaDeMarcar>
    </div>
  )
}
