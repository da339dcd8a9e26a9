/*
 * Draws the form for the settings of the whole card and for the background of the face in view.
 * Values come from estudio.modelo and go back through mudarModelo as partial changes, so the panel
 * holds no state of its own. The current face picks a pair of keys, and the same colour, gradient
 * and art controls then edit either the front or the back. A background is null, a plain colour
 * string or a gradient object, and the gradient checkbox converts between the plain and the
 * gradient form.
 */
import type { Empresa } from '@/cadastro/tipos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { TAMANHO_PADRAO } from '../modelo/normalizarModelo'
import type { ModeloDeCracha } from '../tipos'
import { BotaoDeImagem } from './BotaoDeImagem'
import { Cor, Numero } from './controles'
import type { Estudio } from './useEstudio'

const ORIENTACOES = { retrato: 'Vertical', paisagem: 'Horizontal' }
const MAIOR_ARTE = 1_600

/**
 * Maps a face to the model keys that hold its art and its background. The const assertion keeps
 * the key names as literal types, so modelo[chaves.cor] stays checked by the compiler.
 */
const CHAVES = {
  frente: { arte: 'fundoFrente', cor: 'fundoCorFrente' },
  verso: { arte: 'fundoVerso', cor: 'fundoCorVerso' },
} as const

/**
 * Changing the orientation also replaces the width and height with the default size for it, so
 * custom measures are lost. That is why the caller first checks that the orientation really
 * differs: choosing the current one again must not reset the size.
 */
const deitar = (orientacao: ModeloDeCracha['orientacao']) => ({ orientacao, ...TAMANHO_PADRAO[orientacao] })

/** O que vale para o crachá inteiro, e o fundo da face que se vê. */
export function PainelDoModelo({ estudio, empresas }: { estudio: Estudio; empresas: readonly Empresa[] }) {
  const { modelo, face, mudarModelo } = estudio
  if (!modelo) return null
  const { nome, empresaId, orientacao, larguraMm, alturaMm, paraVigilante, padrao } = modelo
  const chaves = CHAVES[face]
  const fundo = modelo[chaves.cor]
  // typeof null is also 'object', but then fundo itself is null, so degrade is a gradient object
  // or null in every case.
  const degrade = typeof fundo === 'object' ? fundo : null
  // The plain colour, or the first colour of a gradient. Unticking the gradient stores this value,
  // so the first colour survives and the second colour and the angle are dropped.
  const cor = degrade ? degrade.cor : (fundo as string | null)
  // Upper bound for both sides; the lower one is the minimo of 20 given to Numero. Typing 450
  // therefore stores 300, and typing 5 stores 20.
  const noLimite = (mm: number) => Math.min(300, mm)
  // Writes a full gradient even when given one field, because later spreads win: defaults, then
  // the current gradient, then the change. From plain '#112233', pintar({}) gives that colour,
  // '#e2e8f0' and 160; a following pintar({ angulo: 90 }) changes just the angle.
  const pintar = (campos: { cor?: string; cor2?: string; angulo?: number }) =>
    mudarModelo(
      { [chaves.cor]: { cor: cor ?? '#ffffff', cor2: '#e2e8f0', angulo: 160, ...degrade, ...campos } },
      'fundo',
    )
  return (
    <div className="grid grid-cols-2 gap-3">
      <CampoForm label="Nome do modelo" required className="col-span-2">
        <CampoTexto value={nome} maxLength={80} aoMudar={novo => mudarModelo({ nome: novo }, 'nome')} />
      </CampoForm>
      <CampoForm label="Empresa" required className="col-span-2">
        <Selecao
          opcoes={empresas}
          vazio="Sem empresa"
          value={empresaId}
          aoEscolher={nova => mudarModelo({ empresaId: nova })}
        />
      </CampoForm>
      <div className="col-span-2">
        <LinhaDeMarcar
          checked={paraVigilante}
          aoMudar={sim => mudarModelo({ paraVigilante: sim })}
          detalhe="Tem de trazer os campos da IN 340/2026, art. 8º."
        >
          Crachá de vigilante
        </LinhaDeMarcar>
        <LinhaDeMarcar
          checked={padrao}
          aoMudar={sim => mudarModelo({ padrao: sim })}
          detalhe="É o que a emissão escolhe para quem é desta empresa."
        >
          Modelo padrão da empresa
        </LinhaDeMarcar>
      </div>
      <div className="col-span-2">
        <Segmentos
          rotulo="Posição do cartão"
          valor={orientacao}
          opcoes={ORIENTACOES}
          aoMudar={nova => nova !== orientacao && mudarModelo(deitar(nova))}
        />
      </div>
      <Numero
        rotulo="Largura"
        unidade="mm"
        valor={larguraMm}
        minimo={20}
        aoMudar={mm => mudarModelo({ larguraMm: noLimite(mm) }, 'largura')}
      />
      <Numero
        rotulo="Altura"
        unidade="mm"
        valor={alturaMm}
        minimo={20}
        aoMudar={mm => mudarModelo({ alturaMm: noLimite(mm) }, 'altura')}
      />
      <h4 className="col-span-2 border-t border-slate-200 pt-3 text-sm font-semibold text-slate-900">
        Fundo {face === 'frente' ? 'da frente' : 'do verso'}
      </h4>
      <Cor
        rotulo="Cor do fundo"
        valor={cor}
        semCor="branco"
        aoMudar={nova => (degrade ? pintar({ cor: nova }) : mudarModelo({ [chaves.cor]: nova }, 'fundo'))}
        aoTirar={() => mudarModelo({ [chaves.cor]: null })}
      />
      {degrade && <Cor rotulo="Segunda cor" valor={degrade.cor2} aoMudar={nova => pintar({ cor2: nova })} />}
      {degrade && (
        <Numero rotulo="Ângulo" unidade="°" valor={degrade.angulo} passo={15} aoMudar={angulo => pintar({ angulo })} />
      )}
      <LinhaDeMarcar
        checked={!!degrade}
        aoMudar={sim => (sim ? pintar({}) : mudarModelo({ [chaves.cor]: cor }))}
        className="col-span-2"
      >
        Degradê
      </LinhaDeMarcar>
      <div className="col-span-2 flex flex-wrap gap-2">
        <BotaoDeImagem
          rotulo={modelo[chaves.arte] ? 'Trocar a arte' : 'Pôr uma arte'}
          estudio={estudio}
          ladoMaior={MAIOR_ARTE}
          opaca
          feito={`Arte da ${face} carregada.`}
          aoEnviar={endereco => mudarModelo({ [chaves.arte]: endereco })}
        />
        {modelo[chaves.arte] && (
          <Botao variante="escritorio" onClick={() => mudarModelo({ [chaves.arte]: null })}>
            Tirar a arte
          </Botao>
        )}
      </div>
    </div>
  )
}
