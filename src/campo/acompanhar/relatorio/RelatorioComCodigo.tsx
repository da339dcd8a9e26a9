/*
 * Opens a report from the token in the route and shows a skeleton, the code gate, an error or the
 * report itself. The effect calls `abrir` with the token and the session; a reply without a report
 * leads to the gate. What the gate hands to setSessao changes the session, which runs the effect
 * again and asks for the report anew.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { lerFalha } from '@/sessao/erros/falha'
import { PortaoDoRelatorio } from '@/shell/relatorios/PortaoDoRelatorio'
import { apagarSessaoDoRelatorio, lerSessaoDoRelatorio } from '@/shell/relatorios/sessao'

type Estado<R> = { passo: 'lendo' | 'portao' } | { passo: 'erro'; frase: string } | { passo: 'aberto'; relatorio: R }

/** Com que a pessoa entrou. */
export interface EntradaNoRelatorio {
  sessao: string
  /** O servidor deixou de a aceitar, com a página aberta: volta a pedir-se o código. */
  acabou: () => void
}

interface Props<R> {
  /** Sem relatório na resposta, falta provar o e-mail. */
  abrir: (token: string, sessao: string) => Promise<{ relatorio?: R }>
  pedirCodigo: (token: string, email: string) => Promise<string>
  confirmar: (token: string, email: string, codigo: string) => Promise<string>
  children: (relatorio: R, entrada: EntradaNoRelatorio) => ReactNode
}

/**
 * The code is read from `cause`, so an error thrown without the original one there is not
 * recognised as lost access.
 */
export const acessoAcabou = (erro: Error): boolean => lerFalha(erro.cause).codigo === 'permission-denied'

/** Um relatório aberto pelo link do e-mail, por quem provou o endereço. As três chamadas não mudam de um desenho a outro. */
export function RelatorioComCodigo<R>({ abrir, pedirCodigo, confirmar, children }: Props<R>) {
  const { token = '' } = useParams()
  // Passed as a function, so the stored session is read only on the first render.
  const [sessao, setSessao] = useState(lerSessaoDoRelatorio)
  const [estado, setEstado] = useState<Estado<R>>({ passo: 'lendo' })

  // Goes to the gate without calling `abrir`; the next call waits for a new session.
  function acabou() {
    apagarSessaoDoRelatorio()
    setEstado({ passo: 'portao' })
  }

  useEffect(() => {
    let saiu = false
    // Once the effect is cleaned up, a late reply from an earlier token or session is ignored and
    // cannot overwrite the newer state.
    const mostrar = (novo: Estado<R>) => saiu || setEstado(novo)
    mostrar({ passo: 'lendo' })
    abrir(token, sessao).then(
      ({ relatorio }) => mostrar(relatorio ? { passo: 'aberto', relatorio } : { passo: 'portao' }),
      (erro: Error) => {
        // Only lost access clears the session. Other failures keep it and show their message.
        if (!acessoAcabou(erro)) return mostrar({ passo: 'erro', frase: erro.message })
        apagarSessaoDoRelatorio()
        mostrar({ passo: 'portao' })
      },
    )
    return () => {
      saiu = true
    }
  }, [abrir, token, sessao])

  if (estado.passo === 'portao')
    return (
      <PortaoDoRelatorio
        pedirCodigo={email => pedirCodigo(token, email)}
        confirmar={(email, codigo) => confirmar(token, email, codigo)}
        aoEntrar={setSessao}
      />
    )
  return (
    <main className="mx-auto min-h-dvh w-full max-w-3xl bg-white p-4 sm:p-8">
      {estado.passo === 'lendo' && <Esqueleto linhas={8} altura="h-10" />}
      {estado.passo === 'erro' && <Vazio titulo="O relatório não abriu" dica={estado.frase} />}
      {estado.passo === 'aberto' && children(estado.relatorio, { sessao, acabou })}
    </main>
  )
}
