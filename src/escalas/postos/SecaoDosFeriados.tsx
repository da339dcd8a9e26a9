/*
 * Sets the state and city whose holidays apply to a posto and whether it closes on them, and
 * previews the current year's holidays. The form's own uf and municipio may be blank; lugarDoPosto
 * gives the resolved place, which serves as hint and preview. FeriadosDoAno computes its list from
 * the form being edited, so the preview follows each edit before saving.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { calendarioDoPosto, localDoPosto } from '@/data/calendario/calendarioDoPosto'
import { feriadosDoAno, feriadosNacionais, type Local } from '@/data/calendario/feriados'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { textoDoLocal } from '../jornada/localDoPosto'
import { lugarDoPosto, type PropsDaSecao } from './formularioDoPosto'
import { SelecaoDaUf } from './SelecaoDaUf'

interface Props extends PropsDaSecao {
  config: ParametrosDoDp
  /**
   * Null hides the button that copies the contract's place. Otherwise the button shows when either
   * uf or municipio differs from the resolved place, and a click sends both fields in one change.
   */
  doContrato: Local | null
  /**
   * When false, the box for closing on holidays is disabled and the note on who may change it
   * appears. The place fields stay editable.
   */
  daFolha: boolean
}

function FeriadosDoAno({ form, config }: Pick<Props, 'form' | 'config'>) {
  const ano = Number(hoje().slice(0, 4))
  // Used only to label entries, looked up by day and not by name.
  const nacionais = feriadosNacionais(ano)
  // Sorts the day and name pairs by day. Comparing them as text gives calendar order as long as
  // days are written year first: '2025-04-21' comes before '2025-12-25'.
  const feriados = [...feriadosDoAno(ano, calendarioDoPosto(form, config))].sort(([a], [b]) => compararTexto(a, b))
  return (
    <div className="rounded-lg border border-slate-200 bg-slate-50 p-3">
      <p className="mb-2 text-sm font-medium text-slate-900">
        Feriados de {ano} neste posto · {textoDoLocal(localDoPosto(form, config))}
      </p>
      <ul className="gap-6 text-xs leading-5 text-slate-700 tabular-nums sm:columns-2">
        {feriados.map(([dia, nome]) => (
          <li key={dia}>
            {diaEMes(dia)} — {nacionais.has(dia) ? `${nome} (nacional)` : nome}
          </li>
        ))}
      </ul>
    </div>
  )
}

/**
 * The preview receives the form with lugar spread last, so the resolved place replaces blank
 * fields. Swapping the two spreads would let the blanks win.
 */
export function SecaoDosFeriados({ form, mudar, config, doContrato, daFolha }: Props) {
  // Normalised for the selector only: ' rj ' is shown as 'RJ', while the form keeps its text until
  // another state is picked.
  const uf = form.uf.trim().toUpperCase()
  const lugar = lugarDoPosto(form)
  // An empty value stays empty, so the fallback after || can take over: 'Niterói' becomes 'Niterói
  // (do endereço)', while '' leaves the example text. The UF hint also requires the form's own uf
  // to be blank, since lugar.uf may otherwise not come from the address.
  const doEndereco = (valor: string) => valor && `${valor} (do endereço)`
  return (
    <SecaoDoFormulario
      id="feriados"
      titulo="Lugar e feriados"
      descricao="O feriado estadual e o municipal são do lugar onde se trabalha: é por aqui que a frequência não cobra o dia e a compra de vale não compra o dia. Em branco, vale a cidade do endereço; sem ela, a praça padrão do ambiente (Parâmetros DP)."
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="UF">
          <SelecaoDaUf
            vazia={(!uf && doEndereco(lugar.uf)) || '—'}
            value={uf}
            onChange={({ target }) => mudar({ uf: target.value })}
          />
        </CampoForm>
        <CampoForm label="Município" className="sm:col-span-2">
          <CampoTexto
            placeholder={doEndereco(lugar.municipio) || 'Ex.: Niterói'}
            value={form.municipio}
            aoMudar={municipio => mudar({ municipio })}
          />
        </CampoForm>
      </GradeDoFormulario>
      {doContrato && (doContrato.uf !== lugar.uf || doContrato.municipio !== lugar.municipio) && (
        <Botao variante="escritorio" className="self-start" onClick={() => mudar(doContrato)}>
          Usar o endereço do contrato: {doContrato.municipio}/{doContrato.uf}
        </Botao>
      )}
      <LinhaDeMarcar
        checked={form.fechaNoFeriado}
        disabled={!daFolha}
        aoMudar={fechaNoFeriado => mudar({ fechaNoFeriado })}
        detalhe={
          <>
            Marcado: ninguém trabalha aqui no feriado. A agenda não abre vaga, quem está no 12x36 é dispensado sem falta
            e sem desconto no salário, e o vale não conta o dia.
            <br />
            Desmarcado: o posto funciona no feriado. O 12x36 trabalha (art. 59-A) e os outros regimes folgam.
          </>
        }
      >
        O posto fecha nos feriados
      </LinhaDeMarcar>
      {!daFolha && <NotaDoFormulario>Só Admin, RH ou Financeiro mudam isto: mexe na folha e no vale.</NotaDoFormulario>}
      <FeriadosDoAno form={{ ...form, ...lugar }} config={config} />
    </SecaoDoFormulario>
  )
}
