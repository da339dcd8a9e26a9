/*
 * Shows the catalogue of ready-made templates, with search and filters, and copies one into the
 * company's own templates. The filters determine the visible cards on each render, while the
 * catalogue and its filter options are fixed when the module loads. Copying saves a new template
 * and, if that works, opens it in the editor through the parent. Viewing only passes the id on and
 * saves nothing.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type AutorDoModelo, gravarModeloDeDocumento } from '../guardar/gravarModeloDeDocumento'
import { TIPOS_DE_DOCUMENTO } from '../modelo'
import { modeloProntoComoModelo, modelosProntosDeDocumento } from './modelosProntosDeDocumento'

interface Props {
  /** Os prontos de que a empresa já tem uma cópia. */
  usados: ReadonlySet<string>
  autor: AutorDoModelo
  /**
   * When false the copy button is not shown; viewing the paper stays available.
   */
  podeCopiar: boolean
  /** Abre no editor um modelo da empresa. */
  abrir: (id: string) => void
  /** Mostra o papel de um pronto. */
  ver: (id: string) => void
}

/**
 * Serves both as the starting filters and as what clearing restores. Its keys also give
 * prontosQueServem the type of its argument, so a new filter begins here.
 */
const SEM_FILTROS = { procura: '', tipoPronto: '', setorPronto: '' }

/**
 * Built from the catalogue, so only types with at least one template are offered. The Set removes
 * repeats and keeps the order of first appearance.
 */
const TIPOS = [...new Set(modelosProntosDeDocumento.map(({ tipo }) => tipo))].map(tipo => ({
  id: tipo,
  nome: TIPOS_DE_DOCUMENTO[tipo],
}))
const SETORES = opcoesDosValores(modelosProntosDeDocumento, ({ setor }) => setor)
const SUGESTOES = modelosProntosDeDocumento.map(({ id, nome, tipo }) => ({
  id,
  nome,
  detalhe: TIPOS_DE_DOCUMENTO[tipo],
}))

/** Os prontos do tipo e do setor escolhidos, do que mais serve à busca ao que menos serve. */
const prontosQueServem = ({ procura, tipoPronto, setorPronto }: typeof SEM_FILTROS) =>
  buscarEOrdenar(
    filtrarPorValores(modelosProntosDeDocumento, [
      { valor: tipoPronto, de: ({ tipo }) => tipo },
      { valor: setorPronto, de: ({ setor }) => setor },
    ]),
    procura,
    ({ nome }) => nome,
    { extraDe: ({ descricao, tipo }) => `${descricao} ${TIPOS_DE_DOCUMENTO[tipo]}`, manterOrdemSemBusca: true },
  )

export function ModelosProntos({ usados, autor, podeCopiar, abrir, ver }: Props) {
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  // Holds the id being copied, so only that card reads 'Copiando…', while gravando disables the
  // copy buttons of all cards.
  const [copiando, setCopiando] = useState<string | null>(null)
  const { gravar, gravando } = useGravacao({ frase: erro => `Não consegui copiar: ${motivoDoErro(erro)}.` })
  // The type and sector filters run first and the search ranks what they leave. The same list
  // feeds the cards, the count shown and the empty message.
  const visiveis = prontosQueServem(filtros)

  async function copiar(id: string) {
    const modelo = modeloProntoComoModelo(id)
    // An id with no template behind it ends here, before any state changes or anything is saved.
    if (!modelo) return
    setCopiando(id)
    // The function given to gravar returns the success message, so the new id has to leave it
    // through this outer variable. It is still empty if saving fails, and must not be read before
    // copiado is checked.
    let novo = ''
    const copiado = await gravar(async () => {
      const nota = `Criado do modelo pronto "${modelo.nome}"`
      // The null id and previous version 0 go together: this is a new template, not a change to an
      // existing one. The note records which ready-made template it came from.
      novo = (await gravarModeloDeDocumento({ id: null, modelo, versaoAnterior: 0, nota, autor })).id
      return 'Modelo copiado para a empresa, em rascunho. Confira o texto e publique.'
    })
    // Runs before the result is checked, so the button returns to 'Usar este' even when the copy
    // did not succeed and the user stays on this screen.
    setCopiando(null)
    if (copiado) abrir(novo)
  }

  return (
    <div className="flex flex-col gap-3">
      <FiltrosDaLista
        busca={
          <BuscaComSugestoes
            valor={filtros.procura}
            aoMudar={procura => mudar({ procura })}
            itens={SUGESTOES}
            rotulo="Buscar modelo pronto"
            placeholder="Buscar modelo pronto"
          />
        }
        filtros={[
          { rotulo: 'Tipo', valor: filtros.tipoPronto, opcoes: TIPOS, aoMudar: tipoPronto => mudar({ tipoPronto }) },
          {
            rotulo: 'Setor',
            valor: filtros.setorPronto,
            opcoes: SETORES,
            aoMudar: setorPronto => mudar({ setorPronto }),
          },
        ]}
        mostrando={visiveis.length}
        total={modelosProntosDeDocumento.length}
        nomeDoItem={['modelo pronto', 'modelos prontos']}
        aoLimpar={() => mudar(SEM_FILTROS)}
      />
      <p className="text-sm text-slate-600">São textos-base. Confira com o seu jurídico antes de publicar.</p>
      <ul className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
        {visiveis.map(({ id, nome, tipo, setor, descricao }) => (
          <li key={id} className="cartao flex flex-col gap-1">
            <p className="text-xs text-slate-600">
              {TIPOS_DE_DOCUMENTO[tipo]} · {setor}
            </p>
            <h3 className="font-semibold text-slate-900">{nome}</h3>
            <p className="flex-1 text-sm text-slate-600">{descricao}</p>
            <div className="mt-2 flex flex-wrap items-center gap-2">
              {podeCopiar && (
                <Botao variante="secundario" disabled={gravando} onClick={() => void copiar(id)}>
                  {copiando === id ? 'Copiando…' : 'Usar este'}
                </Botao>
              )}
              <Botao variante="fantasma" onClick={() => ver(id)}>
                Ver o papel
              </Botao>
              {usados.has(id) && <span className="ml-auto text-xs text-emerald-700">já copiado</span>}
            </div>
          </li>
        ))}
      </ul>
      {visiveis.length === 0 && <MensagemVazia message="Nenhum modelo pronto com esses filtros." />}
    </div>
  )
}
