/*
 * Shows one status strip for the whole screen, chosen from the connection, late readings and what
 * the current screen still lacks. Those three answers are reduced to a single key of AVISOS, which
 * gives the icon and the sentence. With no key the status element stays in the page, empty. Only a
 * failed reading offers the button that reads again.
 */
import { CloudAlert, Hourglass, type LucideIcon, WifiOff } from 'lucide-react'
import { useLerDeNovo, useOQueFaltaNaTela } from '@/data/leituras/lerDeNovo'
import { useLeiturasAtrasadas, useTemServidor } from '@/data/offline/useTemServidor'
import { Botao } from '@/data/ui/pagina/Botao'

const AVISOS = {
  semRede: [
    WifiOff,
    'Sem conexão. Você vê a cópia deste aparelho: o que nunca abriu nele aparece vazio. O que salvar sobe quando a internet voltar.',
  ],
  falhou: [
    CloudAlert,
    'Não consegui ler tudo o que esta tela usa: um zero, um "nenhum" ou um nome em falta podem não ser verdade.',
  ],
  atrasada: [
    CloudAlert,
    'O servidor está com dificuldade para responder. O que você vê pode não ser o mais recente; o que digitou continua aqui.',
  ],
  demora: [Hourglass, 'Ainda estou lendo parte desta tela: o que ela diz pode mudar.'],
} satisfies Record<string, [LucideIcon, string]>

/** Uma tela conclui do que não veio sem saber que falta: quem o diz é a moldura, por todas. */
export function FaixaDaLeitura() {
  const temServidor = useTemServidor()
  const atrasadas = useLeiturasAtrasadas()
  const falta = useOQueFaltaNaTela()
  const lerDeNovo = useLerDeNovo()
  // A failure outranks lateness, and lateness outranks a slow reading: 'demora' with atrasadas
  // true shows 'atrasada', while 'falhou' stays 'falhou'. Without a server, the next line discards
  // this result for 'semRede'.
  const doServidor = falta === 'falhou' ? falta : atrasadas ? 'atrasada' : falta
  const qual = temServidor ? doServidor : 'semRede'
  const [Icone, frase] = qual ? AVISOS[qual] : []
  return (
    <div role="status">
      {Icone && (
        <p className="flex items-center justify-center gap-2 bg-slate-800 px-4 py-1.5 text-sm text-white">
          <Icone aria-hidden size={15} className="shrink-0" />
          {frase}
          {qual === 'falhou' && (
            <Botao variante="escritorio" onClick={lerDeNovo}>
              Ler de novo
            </Botao>
          )}
        </p>
      )}
    </div>
  )
}
