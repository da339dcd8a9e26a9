// Corre à parte do programa, para quando ele não chega inteiro, ou não se abre neste navegador. Ninguém o traduz: sem `?.` nem
// `??`, também o lê quem só o abre para ouvir que é antigo demais.

// Sem as camadas (`@layer`), nenhuma regra da folha de estilo vale, e a página ficaria em branco.
if (!window.CSSLayerBlockRule) {
  // O que o programa ainda lá ponha não se vê.
  document.body.attachShadow({ mode: 'open' }).innerHTML =
    '<p>Este navegador é antigo demais para abrir o sistema. Atualize-o, ou use outro aparelho.</p>'
  document.body.style.cssText =
    'max-width: 22em; margin: 20vh auto; padding: 0 1em; font: 1.25em/1.5 system-ui, sans-serif; text-align: center'
} else {
  // Diante de um relógio de ponto ou de uma televisão, ninguém toca em "Tentar de novo".
  const TENTAR_DE_NOVO_MS = 30 * 1000
  const esperar = () => new Promise(pronto => setTimeout(pronto, TENTAR_DE_NOVO_MS))

  const servidorResponde = () =>
    fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
      ({ ok }) => ok,
      () => false,
    )

  const jaSeReabriu = performance.getEntriesByType('navigation').some(({ type }) => type === 'reload')

  async function abrirDeNovo() {
    // Uma queda é quase sempre de um instante; a que volta já não é.
    if (jaSeReabriu) await esperar()
    // Sem servidor, ficaria no lugar desta a página de erro do navegador, que não tenta mais nada.
    while (!(await servidorResponde())) await esperar()
    location.reload()
  }

  const estaVazia = ({ sheet }) => !sheet || !sheet.cssRules.length

  function pedirFolhaDeNovo(folha) {
    const outra = folha.cloneNode()
    // Com outro endereço: o navegador tornaria a usar a resposta que já tem, como a página que um proxy deu por ela.
    outra.href = `${folha.href.split('?')[0]}?${Date.now()}`
    outra.onload = outra.onerror = () => estaVazia(outra) && esperar().then(() => pedirFolhaDeNovo(outra))
    folha.replaceWith(outra)
  }

  // Um programa que chegou e não corre neste navegador dá outro erro, e reabri-lo não mudaria nada.
  const naoChegou = erro => /dynamically imported module|importing a module script|mime type/i.test(erro)
  // Há quem tome por inteiro o que chegou cortado, e só diga que não o entende: uma vez, vale a pena pedi-lo de novo.
  const podeTerVindoCortado = erro => erro instanceof SyntaxError && !jaSeReabriu
  import(document.querySelector('script[type=module]').src).catch(
    erro => (naoChegou(erro) || podeTerVindoCortado(erro)) && abrirDeNovo(),
  )

  // Só a da página, que é a primeira. As outras pede-as o programa, com a tela que as usa: trocada a meio, a tela esperaria
  // por ela para sempre.
  const daPagina = document.querySelector('link[rel=stylesheet]')
  if (daPagina && estaVazia(daPagina)) pedirFolhaDeNovo(daPagina)
}
