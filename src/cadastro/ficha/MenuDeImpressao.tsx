import { Printer } from 'lucide-react'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { montarPapel } from '@/data/papel/documentoLayout'
import { useToast } from '@/data/ui/avisos/toasts'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { FichaAberta } from './contrato'
import { fichaDeRegistro } from './fichaDeRegistro'

interface Props {
  ficha: FichaAberta
  /** O papel mostra o que está guardado. */
  alterada: boolean
}

/** Os papéis que esta ficha dá; nada, enquanto não há o que imprimir. */
export function MenuDeImpressao({ ficha, alterada }: Props) {
  const { guardada, lotacaoGuardada, empresas, postos, pode } = ficha
  const { ator } = useAuth()
  const identidade = useIdentidadeVisual()
  const notify = useToast()
  if (!guardada) return null

  function imprimir(comSalario: boolean) {
    // Aberta ainda no clique: depois de uma espera, o navegador a bloquearia.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    try {
      const papel = fichaDeRegistro({
        ficha: guardada!,
        lotacao: lotacaoGuardada,
        posto: postos.find(({ id }) => id === lotacaoGuardada?.postoId),
        comSalario,
        empresa: empresas.find(({ id }) => id === guardada!.empresaId),
        identidade,
        emitidaPor: ator?.nome ?? '',
        agora: new Date(),
      })
      const problema = abrirPapel(montarPapel(papel), 'a ficha de registro', janela)
      if (problema) notify(problema, 'error')
    } catch (erro) {
      janela?.close()
      notify(mensagemDeErro(erro, 'montar a ficha de registro'), 'error')
    }
  }

  const comoEsta = alterada ? 'Sai como está salva' : undefined
  const itens: AcaoDoMenu[] = [
    ...(pode.lerTudo
      ? [
          {
            id: 'rh',
            rotulo: 'Ficha de registro — via do RH',
            descricao: comoEsta ?? 'Com o salário',
            aoClicar: () => imprimir(true),
          },
        ]
      : []),
    {
      id: 'operacao',
      rotulo: 'Ficha de registro — via da operação',
      descricao: comoEsta ?? 'Sem o salário',
      aoClicar: () => imprimir(false),
    },
  ]
  return <MenuDeAcoes rotulo="Imprimir" icone={<Printer aria-hidden size={16} />} itens={itens} />
}
