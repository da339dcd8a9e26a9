/*
 * Asks the server whether the language model is configured and shows a placeholder, an error with
 * retry, or the answer.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'

/**
 * The import is a type only: it gives the call its types without bringing server code into the
 * page.
 */
const situacaoDaIa = noServidor<typeof import('./servidor/situacaoDaIa.funcao')>('situacaoDaIa')

/** O modelo liga-se nos ajustes do servidor: aqui só se diz se está ligado. */
export function SituacaoDaIa() {
  // Part of the reading's key: a retry moves it from '0' to '1', which makes useLeitura read
  // again.
  const [vez, setVez] = useState(0)
  const { atual } = useLeitura(String(vez), () => situacaoDaIa({}))
  if (!atual) return <Esqueleto linhas={1} altura="h-12" />
  if (!atual.valor)
    return <ErroComTentar mensagem={mensagemDeErro(atual.erro, 'ler a situação')} aoTentar={() => setVez(n => n + 1)} />
  return atual.valor.ligado ? (
    <Aviso gravidade="certo">Ligado, com o modelo {atual.valor.modelo}.</Aviso>
  ) : (
    <Aviso>
      Desligado. Para ligar, ponha os ajustes IA_CHAVE e IA_MODELO no servidor e parta-o de novo. Até lá, o sistema
      funciona sem as sugestões dele, e as leituras das páginas oficiais ficam por conferir à mão.
    </Aviso>
  )
}
