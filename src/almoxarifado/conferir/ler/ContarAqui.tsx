/*
 * Lets whoever has read an item write its shelf count into a count already under way. The button
 * appears while some open count is not awaiting approval, and it opens a window that gets those
 * counts. Saving goes through anotarNumero, and a lack of network is treated as a number waiting
 * on the device instead of a failure.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { anotarNumero } from '../../contar/numerosGuardados'
import { useContagensAbertas } from '../../dados/leiturasDoAlmox'
import { CampoQuantidade } from '../../itens/CampoQuantidade'
import { SeletorDeTamanho } from '../../itens/SeletorDeTamanho'
import { ehFaltaDeRede } from '../../saldos/chamarAlmoxarifado'
import type { ContagemDoAlmoxarifado, ItemDoAlmoxarifado } from '../../tiposDoMaterial'

interface Props {
  item: ItemDoAlmoxarifado
  /**
   * The size that came with the reading, or null; the window starts from it and lets it be
   * changed.
   */
  tamanho: string | null
}

interface PropsDaJanela extends Props {
  /**
   * Must hold at least one count, because the window takes the first as its starting choice.
   */
  contagens: readonly ContagemDoAlmoxarifado[]
  aoFechar: () => void
}

function JanelaDeContar({ item, tamanho: lido, contagens, aoFechar }: PropsDaJanela) {
  const { gravar, gravando } = useGravacao()
  // Relies on ContarAqui not opening the window with an empty list. With a single count there is
  // no selector, and this choice stands.
  const [contagemId, setContagemId] = useState(contagens[0]!.id)
  const [tamanho, setTamanho] = useState(lido)
  // The number and the moment it was typed change together. A number typed at 14:00 and saved at
  // 14:05 is sent with 14:00.
  const [{ contado, digitadoEm }, setDigitado] = useState({ contado: null as number | null, digitadoEm: 0 })
  const grade = item.grade ?? []
  // Compared with null because zero is a real count: an empty shelf can be saved. A size is
  // required just when the item has a grade.
  const pronto = contado !== null && (!grade.length || !!tamanho)

  async function salvar() {
    const feito = await gravar(async () => {
      try {
        await anotarNumero(contagemId, { itemId: item.id, tamanho, contado, digitadoEm })
      } catch (erro) {
        // Other errors go on to gravar as failures. A network error becomes a normal answer, so
        // the person is told that the number is kept, not that it was lost.
        if (!ehFaltaDeRede(erro)) throw erro
        return 'Sem sinal: o número espera neste aparelho, e sobe sozinho.'
      }
      return 'Contagem anotada.'
    }, 'anotar a contagem')
    // Without a result the window stays open with the number still typed in.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title="Contar"
      subtitulo={item.nome}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Anotar', fazendo: 'Anotando…', gravando, disabled: !pronto, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        {contagens.length > 1 && (
          <CampoForm label="Contagem">
            <Selecao
              value={contagemId}
              opcoes={contagens.map(({ id, numero, escopo }) => ({ id, nome: `${numero} · ${escopo}` }))}
              aoEscolher={setContagemId}
            />
          </CampoForm>
        )}
        {grade.length > 0 && <SeletorDeTamanho tamanhos={grade} valor={tamanho} aoMudar={setTamanho} />}
        <CampoForm label="Quantos há na prateleira">
          <CampoQuantidade
            grande
            valor={contado}
            aoMudar={novo => setDigitado({ contado: novo, digitadoEm: Date.now() })}
          />
        </CampoForm>
      </div>
    </Janela>
  )
}

/** As que ainda recebem números. */
export const useContagensEmCurso = (): ContagemDoAlmoxarifado[] =>
  useContagensAbertas().data.filter(({ aguardandoAprovacao }) => !aguardandoAprovacao)

/** Só aparece quando alguém abriu uma contagem: o número entra nela. */
export function ContarAqui(props: Props) {
  const [contando, setContando] = useState(false)
  const contagens = useContagensEmCurso()
  // Comes after both hooks, since React needs them called in the same order on each render. If the
  // last count goes away while the window is open, the window goes with it.
  if (!contagens.length) return null
  return (
    <>
      <Botao variante="secundario" className="min-h-11" onClick={() => setContando(true)}>
        Contar
      </Botao>
      {contando && <JanelaDeContar {...props} contagens={contagens} aoFechar={() => setContando(false)} />}
    </>
  )
}
