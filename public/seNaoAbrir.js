// Corre à parte do programa, para quando ele não chega inteiro: diante de um relógio de ponto ou de uma televisão, ninguém
// toca em "Tentar de novo".
{
  const TENTAR_DE_NOVO_MS = 30_000
  const esperar = () => new Promise(pronto => setTimeout(pronto, TENTAR_DE_NOVO_MS))

  const servidorResponde = () =>
    fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
      ({ ok }) => ok,
      () => false,
    )

  async function abrirDeNovo() {
    // Uma queda é quase sempre de um instante; a que volta já não é.
    if (performance.getEntriesByType('navigation')[0]?.type === 'reload') await esperar()
    // Sem servidor, ficaria no lugar desta a página de erro do navegador, que não tenta mais nada.
    while (!(await servidorResponde())) await esperar()
    location.reload()
  }

  function pedirFolhaDeNovo(folha) {
    const outra = folha.cloneNode()
    outra.onerror = () => esperar().then(() => pedirFolhaDeNovo(outra))
    folha.replaceWith(outra)
  }

  // Um programa que chegou e não corre neste navegador dá outro erro, e reabri-lo não mudaria nada.
  import(document.querySelector('script[type=module]').src).catch(erro => erro instanceof TypeError && abrirDeNovo())

  for (const folha of document.querySelectorAll('link[rel=stylesheet]'))
    if (folha.sheet?.cssRules.length === 0) pedirFolhaDeNovo(folha)
}
