/*
 * Edits the rules for signature, face and photo at delivery in a window that works on its own
 * draft. Each field merges its change into `regras`, and nothing leaves the window until Salvar
 * hands the opening rules and the edited ones to `aoSalvar`. It does not close itself after
 * saving: that is up to the caller, through `aberto`.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { TEXTO_DA_CASA } from '../comprovar/textoDoTermo'
import { MODOS_DE_ASSINAR } from '../saldos/comprovacao'
import type { ConfigDoPatrimonio, TipoDeBem } from '../tipos'
import type { AssinaturaNaEntrega } from '../tiposDoMaterial'
import { type RegrasDoPatrimonio, regrasDoPatrimonio } from './regrasDoPatrimonio'
import { alternarTipo, estaMarcado, fraseDosMarcados, nomeDeTipoCasa, tiposParaEscolher } from './tiposComFoto'

/**
 * The hint under the selection, which follows the chosen mode. The `Record` type requires a text
 * for each mode of `AssinaturaNaEntrega`, so a new mode does not compile without one.
 */
const EXPLICACAO: Readonly<Record<AssinaturaNaEntrega, string>> = {
  desenho: 'Quem recebe assina com o dedo, na tela.',
  rosto: 'Quem recebe mostra o rosto. Se não conferir, assina com o dedo.',
  'rosto-e-desenho': 'Quem recebe mostra o rosto e assina com o dedo.',
}
/**
 * The search field appears above this number: 10 types show no field, 11 do.
 */
const TIPOS_PARA_BUSCAR = 10

interface Props {
  aberto: boolean
  aoFechar: () => void
  /**
   * May be null or incomplete; `regrasDoPatrimonio` makes full rules of it before any field reads
   * them.
   */
  atual: Partial<ConfigDoPatrimonio> | null
  catalogo: readonly Pick<TipoDeBem, 'nome'>[]
  salvando: boolean
  /**
   * Receives the rules as they were on opening along with the edited ones, so whoever saves can
   * tell what changed here.
   */
  aoSalvar: (aoAbrir: RegrasDoPatrimonio, agora: RegrasDoPatrimonio) => void
}

/**
 * The inner component is mounted only while open. Closing throws the draft and the search away,
 * and the next opening starts again from the current `atual`; hiding it instead would bring back
 * abandoned edits.
 */
export const JanelaRostoEFoto = ({ aberto, ...resto }: Props) => aberto && <JanelaAberta {...resto} />

function JanelaAberta({ aoFechar, atual, catalogo, salvando, aoSalvar }: Omit<Props, 'aberto'>) {
  // Computed once, on mounting, and never set again. If `atual` changes while the window is open,
  // neither this starting point nor the draft moves.
  const [aoAbrir] = useState(() => regrasDoPatrimonio(atual))
  const [regras, setRegras] = useState(aoAbrir)
  const [busca, setBusca] = useState('')
  const { assinaturaNaEntrega, rostoNaBaixaEAjuste, fotoComprovacaoTipos, termoTexto } = regras
  const tipos = tiposParaEscolher(catalogo, fotoComprovacaoTipos)
  // The search narrows only what is seen. The marks live in `regras`, so a marked type hidden by
  // the search stays marked and is saved with the others.
  const visiveis = tipos.filter(nome => nomeDeTipoCasa(nome, busca))
  // Merges into the latest state rather than the one captured by the render, so two changes made
  // before a new render do not undo each other.
  const mudar = (campos: Partial<RegrasDoPatrimonio>) => setRegras(atuais => ({ ...atuais, ...campos }))
  return (
    <Janela
      open
      title="Rosto e foto na entrega"
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Salvar',
        gravando: salvando,
        // The declaration is trimmed only here, so spaces can be typed freely while editing. A
        // text made only of spaces goes out empty, which the field's hint treats as using the
        // system's declaration.
        aoClicar: () => aoSalvar(aoAbrir, { ...regras, termoTexto: termoTexto.trim() }),
      }}
    >
      <p className="mb-5 text-sm text-slate-600">
        O rosto já cadastrado no ponto passa a confirmar também as entregas. Nunca trava a entrega: sem rosto cadastrado
        ou sem câmera, segue com a foto e a assinatura, e o motivo fica gravado.
      </p>
      <BlocoDaJanela
        titulo="Como quem recebe assina a entrega"
        apoio="Vale para a entrega de bem e para a saída de uniforme, EPI e empréstimo do almoxarifado."
      >
        <CampoForm label="Assinatura na entrega" hint={EXPLICACAO[assinaturaNaEntrega]}>
          <Selecao
            value={assinaturaNaEntrega}
            opcoes={MODOS_DE_ASSINAR}
            aoEscolher={modo => mudar({ assinaturaNaEntrega: modo })}
          />
        </CampoForm>
        {assinaturaNaEntrega !== 'desenho' && (
          <NotaDoFormulario>
            Quem ainda não tem rosto cadastrado no ponto continua assinando com o dedo. O RH cadastra o rosto na ficha
            do colaborador.
          </NotaDoFormulario>
        )}
      </BlocoDaJanela>
      <BlocoDaJanela
        titulo="O que declara quem recebe um bem"
        apoio="Sai no termo de responsabilidade, acima da assinatura."
      >
        <CampoForm label="Declaração" hint="Em branco, vale a do sistema.">
          <CaixaDeTexto
            rows={4}
            maxLength={2000}
            value={termoTexto}
            placeholder={TEXTO_DA_CASA}
            aoMudar={texto => mudar({ termoTexto: texto })}
          />
        </CampoForm>
      </BlocoDaJanela>
      <BlocoDaJanela titulo="Baixa e ajuste de estoque">
        <LinhaDeMarcar
          checked={rostoNaBaixaEAjuste}
          aoMudar={marcado => mudar({ rostoNaBaixaEAjuste: marcado })}
          detalhe="Quem dá baixa num bem, ajusta o estoque ou registra perda confirma que é ele mesmo, pelo rosto. Sem cadastro, segue com o motivo gravado."
        >
          Exigir o rosto de quem faz
        </LinhaDeMarcar>
      </BlocoDaJanela>
      <BlocoDaJanela
        titulo="Sempre tirar a foto de comprovação"
        apoio="Na entrega e na devolução destes tipos (arma e item crítico), com ou sem rosto. A foto é pequena e só Admin, RH, Operacional e Suprimentos a abrem."
      >
        <p className="mb-2 text-sm text-slate-700">{fraseDosMarcados(fotoComprovacaoTipos)}</p>
        {tipos.length > TIPOS_PARA_BUSCAR && (
          <CampoTexto
            aria-label="Buscar o tipo"
            placeholder="Buscar o tipo"
            value={busca}
            aoMudar={setBusca}
            maxLength={80}
          />
        )}
        <div className="mt-2 grid max-h-64 gap-x-4 overflow-y-auto sm:grid-cols-2">
          {visiveis.map(nome => (
            <LinhaDeMarcar
              key={nome}
              checked={estaMarcado(nome, fotoComprovacaoTipos)}
              aoMudar={() => mudar({ fotoComprovacaoTipos: alternarTipo(nome, fotoComprovacaoTipos) })}
            >
              {nome}
            </LinhaDeMarcar>
          ))}
        </div>
        {!visiveis.length && <p className="text-sm text-slate-600">Nenhum tipo com esse nome.</p>}
      </BlocoDaJanela>
    </Janela>
  )
}
