/*
 * Lets a company be linked to the union conventions it follows, saving on each change instead of
 * with the form. The links live inside each instrument, as a list of attachments per company, so a
 * change here rewrites the instrument and not the company. Ticking, marking the main activity and
 * justifying it all pass through gravarAnexo, which rebuilds the list, asks for a starting date
 * when needed and then saves. The rows are drawn from the instruments collection, not from a local
 * copy.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { useState } from 'react'
import {
  type AnexoDoInstrumento,
  apagadaEm,
  type Instrumento,
  ROTULOS_DA_SITUACAO_DO_INSTRUMENTO,
  situacaoDoInstrumento,
} from '@/convencoes/instrumentos'
import { MUDA_QUEM_SEGUE, oQueSeguiam } from '@/convencoes/sindicatos/instrumentos/quemSegue'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { pedirDesdeQuando } from '@/data/ui/janelas/pedirDesdeQuando'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { mensagemDeErro } from '@/sessao/erros/frases'

interface PropsDasConvencoes {
  /** Nulo enquanto a empresa não foi gravada. */
  empresaId: string | null
}

/**
 * The attachment stores the company id, so nothing can be linked before the company has one.
 */
export function ConvencoesDaEmpresa({ empresaId }: PropsDasConvencoes) {
  return (
    <SecaoDoFormulario
      id="convencoes"
      titulo="Sindicatos e convenções"
      descricao="Um mesmo CNPJ pode seguir várias convenções, uma por categoria. Marque as que esta empresa segue; se forem mais de uma, a da atividade preponderante, com o motivo. Grava na hora."
      acoes={<LinkDeRota to="/app/sindicatos">Abrir Sindicatos e Convenções</LinkDeRota>}
    >
      {empresaId ? (
        <ListaDeConvencoes empresaId={empresaId} />
      ) : (
        <NotaDoFormulario tom="atencao">
          Grave a empresa primeiro; depois abra de novo para vincular as convenções.
        </NotaDoFormulario>
      )}
    </SecaoDoFormulario>
  )
}

function ListaDeConvencoes({ empresaId }: { empresaId: string }) {
  const { data, carregando, erro } = useCollection('instrumentos')
  // Instruments of type ACT and those deleted as of today are left out. The filter creates a new
  // array, so sorting it does not reorder the collection's own data.
  const convencoes = data
    .filter(instrumento => instrumento.tipo !== 'ACT' && !apagadaEm(instrumento, hoje()))
    .sort((a, b) => compararTexto(a.nome, b.nome))
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as convenções')} />
  // The placeholder appears just when there is nothing to show yet; a list that is already loaded
  // stays on screen while it is read again.
  if (carregando && convencoes.length === 0) return <Esqueleto />
  if (convencoes.length === 0)
    return <NotaDoFormulario>Nenhuma convenção cadastrada ainda — cadastre pelo atalho acima.</NotaDoFormulario>
  return (
    <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200 px-3">
      {convencoes.map(instrumento => (
        <ConvencaoDaLista key={instrumento.id} instrumento={instrumento} todas={convencoes} empresaId={empresaId} />
      ))}
    </ul>
  )
}

/** A lista inteira do instrumento: os anexos das outras empresas ficam como estão. */
const comAnexo = (
  { anexos = [] }: Pick<Instrumento, 'anexos'>,
  empresaId: string,
  anexo: AnexoDoInstrumento | null,
): AnexoDoInstrumento[] => [...anexos.filter(outro => outro.empresaId !== empresaId), ...(anexo ? [anexo] : [])]

interface PropsDaLinha {
  instrumento: Instrumento
  /**
   * The full visible list is needed to work out what was being followed before the change, which a
   * single instrument cannot tell.
   */
  todas: readonly Instrumento[]
  empresaId: string
}

function ConvencaoDaLista({ instrumento, todas, empresaId }: PropsDaLinha) {
  const { gravar, gravando } = useGravacao()
  // Undefined when this company does not follow the instrument, and that absence is what leaves
  // the box unticked.
  const anexo = instrumento.anexos?.find(outro => outro.empresaId === empresaId)

  // Null removes this company's attachment; an object replaces it whole, so callers spread the
  // current one to keep the fields they do not change.
  const gravarAnexo = (novo: AnexoDoInstrumento | null) =>
    gravar(async () => {
      // The save sends the entire list. With attachments of e1 and e2, removing e2 sends just e1;
      // sending the single changed attachment would lose the others.
      const anexos = comAnexo(instrumento, empresaId, novo)
      const valia = oQueSeguiam(instrumento, { anexos }, todas)
      // The date is asked for when the change affects something that was already being followed;
      // otherwise it is saved as valid from SEMPRE, with no question.
      const valeDesde = valia ? await pedirDesdeQuando({ ...MUDA_QUEM_SEGUE, valia }) : SEMPRE
      // No date means the question was not answered, so it leaves before anything is saved.
      if (!valeDesde) return null
      await gravarEdicao('instrumentos', instrumento.id, instrumento, { anexos, valeDesde })
      return ''
    }, 'anexar a convenção')

  // A new link starts without the main activity and without a reason. Unticking discards the whole
  // attachment, so ticking again later does not bring the old reason back.
  const anexar = (marcado: boolean) =>
    gravarAnexo(
      marcado
        ? { empresaId, instrumentoId: instrumento.id, preponderante: false, justificativa: null, em: hoje() }
        : null,
    )

  // Both boxes are locked during a save, since a second change would build its list from an
  // instrument that may not yet include the first. Removing the main activity also clears its
  // reason but keeps the link.
  return (
    <li className="py-1.5">
      <LinhaDeMarcar
        checked={!!anexo}
        disabled={gravando}
        aoMudar={marcado => void anexar(marcado)}
        detalhe={`${instrumento.categoria} · ${ROTULOS_DA_SITUACAO_DO_INSTRUMENTO[situacaoDoInstrumento(instrumento, hoje())]}`}
      >
        {instrumento.nome}
      </LinhaDeMarcar>
      <div className="ml-6.5">
        <LinhaDeMarcar
          checked={!!anexo?.preponderante}
          disabled={gravando || !anexo}
          aria-label={`Atividade preponderante: ${instrumento.nome}`}
          aoMudar={preponderante =>
            anexo &&
            void gravarAnexo({ ...anexo, preponderante, justificativa: preponderante ? anexo.justificativa : null })
          }
        >
          Atividade preponderante
        </LinhaDeMarcar>
        {anexo?.preponderante && (
          <Justificativa
            key={anexo.justificativa}
            guardada={anexo.justificativa}
            gravar={justificativa => void gravarAnexo({ ...anexo, justificativa })}
          />
        )}
      </div>
    </li>
  )
}

interface PropsDaJustificativa {
  /**
   * Null stands for no reason given; a blank text is turned into null before it is compared or
   * saved.
   */
  guardada: string | null
  gravar: (justificativa: string | null) => void
}

function Justificativa({ guardada, gravar }: PropsDaJustificativa) {
  // The initial value is read once, on mounting. The parent uses the saved reason as the key, so a
  // new saved value mounts the field again with that text.
  const [texto, setTexto] = useState(guardada ?? '')
  // Compared with the saved value when the field loses focus, so leaving it untouched, or adding
  // nothing but spaces, saves nothing: null stays null.
  const nova = texto.trim() || null
  return (
    <CampoForm
      label="Por que é a atividade preponderante"
      ajuda="A CLT (art. 581, §2º) define a atividade preponderante; é decisão de quem conhece a empresa, não do sistema."
      className="pb-2"
    >
      <CampoTexto
        value={texto}
        placeholder="Ex.: a maior parte do faturamento é vigilância"
        aoMudar={setTexto}
        onBlur={() => nova !== guardada && gravar(nova)}
      />
    </CampoForm>
  )
}
