/*
 * Shows what undoing a batch would restore and what would stay as it is, then carries it out. The
 * plan is recomputed live from the batch and the registers until the button is pressed; from then
 * on the frozen copy is shown while desfazerLote works with the same plan. A refusal releases the
 * copy and shows the reason, while success notifies and leaves the closing to aoDesfazer.
 */
import { useMemo, useState } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useDoc } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SE_JA_SE_PUBLICOU } from '../agenda/turno'
import type { LoteDeEscala } from '../tipos'
import type { Cadastros } from './cadastros'
import { ErroNoRodape } from './campos'
import { pedemOutraPublicacao, resumoDaMudanca } from './camposDoLote'
import { desfazerLote, LOTES } from './gravarLote'
import { PessoasDoLote } from './PessoasDoLote'
import { planoDeDesfazerLote } from './planoDeDesfazer'
import { useLiberar } from './useCadastros'

interface Props {
  loteId: string
  cadastros: Cadastros
  aoDesfazer: () => void
  aoFechar: () => void
}

export function JanelaDeDesfazer({ loteId, cadastros, aoDesfazer, aoFechar }: Props) {
  const hoje = diaDeHoje()
  const notificar = useToast()
  const liberar = useLiberar()
  const { data: lote, carregando } = useDoc<LoteDeEscala>(LOTES, loteId)
  // The plan is computed even before the batch has loaded, so planoDeDesfazerLote has to accept an
  // absent lote. Its error is hidden behind the skeleton while loading.
  const aoVivo = useMemo(() => {
    const plano = planoDeDesfazerLote(lote, cadastros, hoje, liberar)
    // The lookup below is asserted to succeed, so the plan may restore only ids present in
    // cadastros.escalas.
    const atuais = mapaPorId(cadastros.escalas)
    const voltam = plano.restaurar.map(({ escalaId, funcionarioNome, patch }) => ({
      funcionarioNome,
      resumo: resumoDaMudanca(atuais.get(escalaId)!, patch, cadastros.nomeDoPosto),
    }))
    return { plano, voltam }
  }, [lote, cadastros, hoje, liberar])
  // Non-null while writing. It holds the lists still, since the write changes the very registers
  // from which the live plan is computed, and it also drives the button's busy state.
  const [aoGravar, setAoGravar] = useState<typeof aoVivo | null>(null)
  const [erro, setErro] = useState('')
  const { plano, voltam } = aoGravar ?? aoVivo

  async function desfazer() {
    setAoGravar(aoVivo)
    const desfecho = await desfazerLote({ lote, cadastros, hoje, liberar }, plano)
    // The test is against undefined, so any recusa text, even an empty one, counts as a refusal.
    if (desfecho.recusa === undefined) {
      const publicar = plano.restaurar.some(({ patch }) => pedemOutraPublicacao(patch)) ? ` ${SE_JA_SE_PUBLICOU}` : ''
      notificar(`Lote desfeito: ${desfecho.resumo}.${publicar}`)
      return aoDesfazer()
    }
    setErro(desfecho.recusa)
    // Going back to the live plan lets a new attempt start from the current registers.
    setAoGravar(null)
  }

  return (
    <Janela
      open
      size="lg"
      title="Desfazer o lote"
      subtitulo={lote?.titulo}
      aoFechar={aoFechar}
      footer={<ErroNoRodape erro={erro} />}
      principal={{ rotulo: 'Desfazer o lote', gravando: !!aoGravar, disabled: !voltam.length, aoClicar: desfazer }}
    >
      <div className="flex flex-col gap-3">
        {carregando ? (
          <Esqueleto linhas={3} />
        ) : (
          plano.erro && <NotaDoFormulario tom="erro">{plano.erro}</NotaDoFormulario>
        )}
        <PessoasDoLote titulo="Voltam ao que eram" pessoas={voltam} />
        <PessoasDoLote titulo="Ficam como estão" pessoas={plano.ficam} />
      </div>
    </Janela>
  )
}
