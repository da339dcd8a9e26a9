const EM_DADOS = /data:image\/[a-z+]+;base64,[a-z\d+/]+=*/gi

const enderecos = new Map<string, string>()

function enderecoCurto(dados: string): string {
  const achado = enderecos.get(dados)
  if (achado) return achado
  const [tipo = '', conteudo = ''] = dados.slice('data:'.length).split(';base64,')
  const bytes = Uint8Array.from(atob(conteudo), letra => letra.charCodeAt(0))
  const endereco = URL.createObjectURL(new Blob([bytes], { type: tipo }))
  enderecos.set(dados, endereco)
  return endereco
}

/**
 * Cada imagem do papel por um endereço curto, que só vale nesta página. Escrito em cada um de milhares de papéis, o
 * mesmo logo daria um texto maior do que o navegador aceita.
 */
export const comImagensCurtas = (html: string): string => html.replace(EM_DADOS, enderecoCurto)
