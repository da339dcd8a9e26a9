/*
 * Shows the settings of the selected element, choosing the sections by its type and field: text,
 * shape, label or caption, then the box and its position, which are there for every element. The
 * panels keep no copy of the values; they read them from the element and send back partial changes
 * through mudarElemento. Swapping the field is the exception, as it goes through mudar and
 * trocarCampo on the whole model. Typed and dragged values carry a group key ending in the
 * element's id, so edits to two elements never share a key.
 */
import type { ReactNode } from 'react'
import { fontesDoEstudio } from '@/data/fontes/fontesDoEstudio'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CHAVES_DOS_CAMPOS, type ChaveDoCampo, campoDoCatalogo } from '../modelo/catalogoDeCampos'
import { FONTE_DO_SISTEMA } from '../modelo/normalizarModelo'
import type { ElementoDoCracha, ModeloDeCracha } from '../tipos'
import { Cor, Numero } from './controles'
import { NOMES_DAS_FORMAS, podeTrocarDeCampo, trocarCampo } from './elementos'
import { PainelDaCaixa } from './PainelDaCaixa'
import { PainelDoRotulo } from './PainelDoRotulo'
import { PESOS } from './pesos'
import { dePontos, emPontos } from './pontos'
import type { Estudio } from './useEstudio'

/**
 * The device's own font is not one of the studio fonts, so it is added by hand at the top.
 */
const FONTES = [{ id: FONTE_DO_SISTEMA, nome: 'Do aparelho' }, ...fontesDoEstudio]
/**
 * Only fields the catalogue draws as text are offered, since the chosen one is shown with the
 * letter settings below.
 */
const TEXTOS = CHAVES_DOS_CAMPOS.filter(chave => campoDoCatalogo(chave).desenho === 'texto').map(chave => ({
  id: chave,
  nome: campoDoCatalogo(chave).rotulo,
}))
const ALINHAMENTOS = { esquerda: 'Esquerda', centro: 'Centro', direita: 'Direita' }

interface Props {
  modelo: ModeloDeCracha
  elemento: ElementoDoCracha
  aoMudar: Estudio['mudarElemento']
}

/**
 * Which section comes first depends on the element, so the dividing line is dropped by the CSS
 * first: rule instead of by the caller.
 */
const Parte = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <section className="border-t border-slate-200 pt-3 first:border-t-0 first:pt-0">
    <h4 className="mb-2 text-sm font-semibold text-slate-900">{titulo}</h4>
    {children}
  </section>
)

/**
 * Changing what the box shows has its own callback because it goes through trocarCampo instead of
 * patching campo alone. The non-null campo in the select relies on podeTrocarDeCampo having let
 * the element in.
 */
function PainelDoTexto({
  modelo,
  elemento,
  aoMudar,
  aoTrocarCampo,
}: Props & { aoTrocarCampo: (c: ChaveDoCampo) => void }) {
  // Typing a line break in free text switches variasLinhas on in the same change, but deleting the
  // break does not switch it off; the checkbox does that.
  const { id, campo, conteudo, fonte, tamanho, peso, cor, espacamento, alinhamento } = elemento
  // Size is stored in the model's unit and shown in points, so it is converted on the way out and
  // back. Weight makes a similar trip, as the select works with strings: 700 becomes '700' and
  // returns as 700. 'Com rótulo' is left out for free text, which has no label.
  return (
    <div className="grid grid-cols-2 gap-x-3 gap-y-3">
      <CampoForm label="O que a caixa mostra" className="col-span-2">
        <Selecao opcoes={TEXTOS} value={campo!} aoEscolher={aoTrocarCampo} />
      </CampoForm>
      {campo === 'texto' && (
        <CampoForm label="Texto" className="col-span-2">
          <CaixaDeTexto
            rows={3}
            value={conteudo ?? ''}
            aoMudar={texto =>
              aoMudar({ conteudo: texto, variasLinhas: elemento.variasLinhas || texto.includes('\n') }, `txt-${id}`)
            }
          />
        </CampoForm>
      )}
      <CampoForm label="Letra">
        <Selecao opcoes={FONTES} value={fonte} aoEscolher={nova => aoMudar({ fonte: nova })} />
      </CampoForm>
      <CampoForm label="Peso">
        <Selecao opcoes={PESOS} value={String(peso)} aoEscolher={novo => aoMudar({ peso: Number(novo) })} />
      </CampoForm>
      <Numero
        rotulo="Tamanho"
        unidade="pt"
        valor={emPontos(tamanho, modelo)}
        minimo={2}
        passo={0.5}
        aoMudar={pontos => aoMudar({ tamanho: dePontos(pontos, modelo) }, `tam-${id}`)}
      />
      <Cor rotulo="Cor" valor={cor} aoMudar={nova => aoMudar({ cor: nova }, `cor-${id}`)} />
      <div className="col-span-2">
        <Segmentos
          rotulo="Alinhamento"
          valor={alinhamento}
          opcoes={ALINHAMENTOS}
          aoMudar={novo => aoMudar({ alinhamento: novo })}
        />
      </div>
      <Numero
        rotulo="Entre letras"
        valor={espacamento}
        passo={0.1}
        aoMudar={novo => aoMudar({ espacamento: novo }, `esp-${id}`)}
      />
      <div className="col-span-2 grid grid-cols-2 gap-x-3">
        {(
          [
            ['maiusculas', 'MAIÚSCULAS'],
            ['italico', 'Itálico'],
            ['variasLinhas', 'Várias linhas'],
            ['ajustar', 'Diminuir até caber'],
          ] as const
        ).map(([chave, rotulo]) => (
          <LinhaDeMarcar key={chave} checked={elemento[chave]} aoMudar={sim => aoMudar({ [chave]: sim })}>
            {rotulo}
          </LinhaDeMarcar>
        ))}
        {campo !== 'texto' && (
          <LinhaDeMarcar checked={elemento.comRotulo} aoMudar={sim => aoMudar({ comRotulo: sim })}>
            Com rótulo
          </LinhaDeMarcar>
        )}
      </div>
    </div>
  )
}

/**
 * Needs no modelo because nothing here is in points. Upper limits are applied on change, as Numero
 * is given only a minimum: an amplitude of 150 is stored as 100 and 20 waves as 12.
 */
function PainelDaForma({ elemento, aoMudar }: Omit<Props, 'modelo'>) {
  const { id, forma, amplitude, ondas } = elemento
  // These two shapes share amplitude, inverter and contorno. The number of waves belongs to 'onda'
  // alone and the dashes to 'linha' alone. Choosing another shape sends only forma, so the other
  // settings are not part of that change.
  const curva = forma === 'onda' || forma === 'diagonal'
  return (
    <div className="grid grid-cols-2 gap-x-3 gap-y-3">
      <CampoForm label="Forma" className="col-span-2">
        <Selecao opcoes={NOMES_DAS_FORMAS} value={forma!} aoEscolher={nova => aoMudar({ forma: nova })} />
      </CampoForm>
      {curva && (
        <Numero
          rotulo={forma === 'onda' ? 'Altura da onda' : 'Inclinação'}
          unidade="%"
          valor={amplitude}
          minimo={0}
          passo={5}
          aoMudar={nova => aoMudar({ amplitude: Math.min(100, nova) }, `amp-${id}`)}
        />
      )}
      {forma === 'onda' && (
        <Numero
          rotulo="Ondas"
          valor={ondas}
          minimo={0.25}
          passo={0.25}
          aoMudar={novas => aoMudar({ ondas: Math.min(12, novas) }, `ondas-${id}`)}
        />
      )}
      {curva && (
        <>
          <LinhaDeMarcar checked={elemento.inverter} aoMudar={inverter => aoMudar({ inverter })}>
            De cabeça para baixo
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={elemento.contorno} aoMudar={contorno => aoMudar({ contorno })}>
            Só o contorno
          </LinhaDeMarcar>
        </>
      )}
      {forma === 'linha' && (
        <LinhaDeMarcar checked={elemento.tracejado} aoMudar={tracejado => aoMudar({ tracejado })}>
          Tracejada
        </LinhaDeMarcar>
      )}
    </div>
  )
}

/** Tudo o que se muda do elemento escolhido. */
export function PainelDoElemento({ estudio }: { estudio: Estudio }) {
  const { modelo, elemento, mudar, mudarElemento } = estudio
  // Past this point both the model and the element exist, which the panels below require.
  if (!modelo || !elemento)
    return (
      <p className="text-sm text-slate-600">
        Aperte um elemento do crachá para mudar a letra, as cores e o lugar dele.
      </p>
    )
  const { id, campo, tipo, forma, opacidade } = elemento
  // mudarElemento takes no id because it works on the selected element; calls through mudar have
  // to name it.
  const props = { modelo, elemento, aoMudar: mudarElemento }
  // One builder for the five position fields; chave serves as the property read, the property
  // written and the start of the group key. Only width and height have a minimum, 0.2, so a box
  // cannot shrink to nothing, while x, y and the rotation are given no lower limit.
  const lugar = (rotulo: string, chave: 'x' | 'y' | 'largura' | 'altura' | 'rotacao', unidade = '%') => (
    <Numero
      rotulo={rotulo}
      unidade={unidade}
      valor={elemento[chave]}
      {...((chave === 'largura' || chave === 'altura') && { minimo: 0.2 })}
      aoMudar={valor => mudarElemento({ [chave]: valor }, `${chave}-${id}`)}
    />
  )
  // A signature always gets the section, as its caption. Other fields need comRotulo on, and free
  // text is left out even if that flag is set.
  const temRotulo = campo === 'assinatura' || (elemento.comRotulo && campo !== 'texto')
  // Opacity is stored from 0 to 1 and shown as a percentage: 0.5 reads 50, and typing 150 gives
  // 1.5, which is cut to 1. Corners are offered for anything that is not a shape, and among shapes
  // only for the rectangle.
  return (
    <div className="flex flex-col gap-4">
      {podeTrocarDeCampo(elemento) && (
        <Parte titulo="Texto">
          <PainelDoTexto {...props} aoTrocarCampo={chave => mudar(atual => trocarCampo(atual, id, chave))} />
        </Parte>
      )}
      {tipo === 'forma' && (
        <Parte titulo="Forma">
          <PainelDaForma {...props} />
        </Parte>
      )}
      {tipo === 'campo' && temRotulo && (
        <Parte titulo={campo === 'assinatura' ? 'Legenda' : 'Rótulo'}>
          {campo === 'assinatura' && (
            <div className="mb-3">
              <Cor rotulo="Cor da linha" valor={elemento.cor} aoMudar={cor => mudarElemento({ cor }, `cor-${id}`)} />
            </div>
          )}
          <PainelDoRotulo {...props} />
        </Parte>
      )}
      <Parte titulo="Caixa">
        <PainelDaCaixa
          {...props}
          comCantos={tipo !== 'forma' || forma === 'retangulo'}
          {...(campo === 'qrVerificacao' && { semFundo: 'branco' })}
        />
      </Parte>
      <Parte titulo="Lugar">
        <div className="grid grid-cols-2 gap-3">
          {lugar('Da esquerda', 'x')}
          {lugar('Do alto', 'y')}
          {lugar('Largura', 'largura')}
          {lugar('Altura', 'altura')}
          {lugar('Giro', 'rotacao', '°')}
          <Numero
            rotulo="Opacidade"
            unidade="%"
            valor={opacidade * 100}
            minimo={0}
            passo={10}
            aoMudar={valor => mudarElemento({ opacidade: Math.min(1, valor / 100) }, `opa-${id}`)}
          />
          <CampoForm label="Nome na lista de camadas" className="col-span-2">
            <CampoTexto value={elemento.nome ?? ''} aoMudar={nome => mudarElemento({ nome }, `nome-${id}`)} />
          </CampoForm>
        </div>
      </Parte>
    </div>
  )
}
