/*
 * Offers what can be added to the badge: catalogue fields, shapes and an uploaded image. Each
 * choice ends in a call to the studio's por with a small description of the new element. Fields
 * and shapes do so at once, while an image does so only after BotaoDeImagem has uploaded it.
 */
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { CHAVES_DOS_CAMPOS, type ChaveDoCampo, campoDoCatalogo } from '../modelo/catalogoDeCampos'
import type { Forma } from '../tipos'
import { BotaoDeImagem } from './BotaoDeImagem'
import { NOMES_DAS_FORMAS } from './elementos'
import type { Estudio } from './useEstudio'

/**
 * Buttons follow the key order of NOMES_DAS_FORMAS, and a shape added there appears here too. The
 * cast is needed because Object.keys returns plain strings.
 */
const FORMAS = Object.keys(NOMES_DAS_FORMAS) as Forma[]
const MAIOR_IMAGEM = 1_200

function BotaoDeCampo({ campo, aoPor }: { campo: ChaveDoCampo; aoPor: () => void }) {
  // The trailing '!' marks the highlight classes as important, so they win over the button
  // variant's colours.
  const { rotulo, ajuda, exigidoIN340 } = campoDoCatalogo(campo)
  return (
    <Botao
      variante="escritorio"
      title={ajuda}
      onClick={aoPor}
      className={juntarClasses(exigidoIN340 && 'border-marca-400! bg-marca-50! text-marca-900!')}
    >
      {rotulo}
    </Botao>
  )
}

/** O que se pode pôr no crachá. */
export function PainelDePor({ estudio }: { estudio: Estudio }) {
  const { modelo, por } = estudio
  if (!modelo) return null
  // proporcao is height over width: an image of 1200 by 600 gives 0.5, and an upright one gives
  // more than 1.
  return (
    <div className="flex flex-col gap-4">
      <section>
        <h4 className="mb-1 text-sm font-semibold text-slate-900">Campos</h4>
        <p className="mb-2 text-xs text-slate-600">Em destaque, os que o crachá de vigilante tem de trazer.</p>
        <div className="flex flex-wrap gap-1.5">
          {CHAVES_DOS_CAMPOS.map(campo => (
            <BotaoDeCampo key={campo} campo={campo} aoPor={() => por({ tipo: 'campo', campo })} />
          ))}
        </div>
      </section>
      <section>
        <h4 className="mb-2 text-sm font-semibold text-slate-900">Formas e imagens</h4>
        <div className="flex flex-wrap gap-1.5">
          {FORMAS.map(forma => (
            <Botao key={forma} variante="escritorio" onClick={() => por({ tipo: 'forma', forma })}>
              {NOMES_DAS_FORMAS[forma]}
            </Botao>
          ))}
          <BotaoDeImagem
            rotulo="Imagem"
            estudio={estudio}
            ladoMaior={MAIOR_IMAGEM}
            feito="Imagem posta no crachá — arraste para o lugar."
            aoEnviar={(imagemUrl, { largura, altura }) =>
              por({ tipo: 'imagem', imagemUrl, proporcao: altura / largura })
            }
          />
        </div>
      </section>
    </div>
  )
}
